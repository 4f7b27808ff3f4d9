/*
 * Stores the sprints of Jira projects and reads them back in the nested form, with the source as
 * an object of its own. Unlike a project, a sprint that is no longer reported is deleted outright,
 * so a later lookup of its id gives undefined. Upserts go by connection and external id, whereas
 * the deletion compares the sprints' own ids.
 */
import type { Sprint } from '../../../shared/jira/jiraProjects'
import { statement, writeAll } from '../database'
import { withoutNulls } from '../withoutNulls'

/**
 * The flat form of a sprint as a row has it, with the fields of its source beside the others.
 */
type SprintRow = Omit<Sprint, 'source'> & Sprint['source']

const SELECT_SPRINTS = `
  SELECT id, provider_id AS providerId, external_id AS externalId, url, project_id AS projectId, name, state,
         starts_at AS startsAt, ends_at AS endsAt, goal
  FROM sprints`

function rowToSprint({ providerId, externalId, url, ...row }: SprintRow): Sprint {
  return { ...withoutNulls(row), source: { providerId, externalId, url } }
}

/**
 * Nothing is coalesced here: a date or goal that is missing from the report becomes NULL and
 * clears the stored one. A sprint can also move to another project.
 */
const UPSERT_SPRINT = `
  INSERT INTO sprints (id, connection_id, project_id, provider_id, external_id, url, name, state, starts_at,
                       ends_at, goal)
  VALUES (@id, @connectionId, @projectId, @providerId, @externalId, @url, @name, @state, @startsAt, @endsAt,
          @goal)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    project_id = excluded.project_id, url = excluded.url, name = excluded.name, state = excluded.state,
    starts_at = excluded.starts_at, ends_at = excluded.ends_at, goal = excluded.goal`

export function upsertSprints(connectionId: string, sprints: readonly Sprint[]): void {
  writeAll(
    UPSERT_SPRINT,
    sprints.map(({ source, startsAt = null, endsAt = null, goal = null, ...sprint }) => ({
      ...sprint,
      ...source,
      connectionId,
      startsAt,
      endsAt,
      goal,
    })),
  )
}

/** Their tickets keep the sprint's id, which makes them backlog tickets. */
export function deleteMissingSprintsForProject(
  connectionId: string,
  projectId: string,
  reportedSprintIds: ReadonlySet<string>,
): number {
  // With an empty set, NOT IN holds for every row, and all sprints of the project are deleted. The
  // set must therefore be the complete list for this project.
  const missing = statement(`
    DELETE FROM sprints
    WHERE connection_id = ? AND project_id = ? AND id NOT IN (SELECT value FROM json_each(?))`)
  return missing.run(connectionId, projectId, JSON.stringify([...reportedSprintIds])).changes
}

/**
 * Within a state, the end date decides, then the start date, then the name, all compared as text.
 * A sprint without dates is thus sorted by its name among the dates of the others. Closed sprints
 * come with the earliest end first.
 */
const LIST_SPRINTS = `
  ${SELECT_SPRINTS} WHERE @connectionId IS NULL OR connection_id = @connectionId
  ORDER BY CASE state WHEN 'active' THEN 0 WHEN 'future' THEN 1 ELSE 2 END, coalesce(ends_at, starts_at, name)`

/** Active, then future, then closed ones; without a connection, the sprints of all. */
export function listSprintsFromDb(connectionId?: string): Sprint[] {
  return statement<SprintRow>(LIST_SPRINTS)
    .all({ connectionId: connectionId ?? null })
    .map(rowToSprint)
}

export function getSprintFromDb(sprintId: string): Sprint | undefined {
  const row = statement<SprintRow>(`${SELECT_SPRINTS} WHERE id = ?`).get(sprintId)
  return row && rowToSprint(row)
}
