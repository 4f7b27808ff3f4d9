/*
 * Keeps the projects of a Jira connection in the projects table, where a project that disappears
 * is marked with deleted_at instead of being removed. The lists skip marked rows, and an upsert of
 * the same external id clears the mark. Rows leave the table through rowToProject, which gives
 * them the nested shape that upsertProjects takes apart again. A new key and a disappearance both
 * throw away the project's sync cursors, in the same transaction as the change itself.
 */
import type { Project } from '../../../shared/jira/jiraProjects'
import { inTransaction, statement, writeAll } from '../database'
import { listMissingExternalRows } from '../missingRows'
import { updateSelectedRowsInDb } from '../selection'
import { syncScopes } from '../sync/syncScopes'
import { withoutNulls } from '../withoutNulls'
import { suppressLinksOfDeletedTickets } from './tickets'

interface ProjectRow {
  id: string
  providerId: string
  externalId: string
  url: string
  key: string
  name: string
  projectTypeKey?: string
  selected: 0 | 1
}

const SELECT_PROJECTS = `
  SELECT id, provider_id AS providerId, external_id AS externalId, url, key, name,
         project_type_key AS projectTypeKey, selected
  FROM projects`

/**
 * The providerId stays in the rest of the row, so it ends up on the project as well as in its
 * source, while externalId and url move into the source alone.
 */
function rowToProject({ externalId, url, selected, ...row }: ProjectRow): Project {
  const source = { providerId: row.providerId, externalId, url }
  return { ...withoutNulls(row), source, selected: selected === 1 }
}

/**
 * A conflict keeps the stored id and doesn't mention selected. A report without a project type
 * arrives as NULL, and coalesce then keeps the stored type: 'software' followed by NULL stays
 * 'software'.
 */
const UPSERT_PROJECT = `
  INSERT INTO projects (id, connection_id, provider_id, external_id, url, key, name, project_type_key,
                        last_synced_at)
  VALUES (@id, @connectionId, @providerId, @externalId, @url, @key, @name, @projectTypeKey, @now)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    url = excluded.url, key = excluded.key, name = excluded.name,
    project_type_key = coalesce(excluded.project_type_key, project_type_key),
    last_synced_at = excluded.last_synced_at, deleted_at = NULL`

/** The user's selection stays as it is. */
export function upsertProjects(connectionId: string, projects: readonly Project[]): void {
  const now = new Date().toISOString()
  // The old keys have to be read before the upsert overwrites them. A stored PAY that is now
  // reported as BILL counts as renamed; an id that isn't among the live projects doesn't, so a new
  // project loses no cursors.
  const keys = new Map(listProjectsFromDb(connectionId).map(({ id, key }) => [id, key]))
  const renamed = projects.filter(({ id, key }) => keys.has(id) && keys.get(id) !== key)
  // Were the new key stored without the cursors being deleted, the next call would find equal keys
  // and never notice the renaming. The transaction lets both happen or neither.
  inTransaction(() => {
    // The tickets of a project with a new key have new keys too, although Jira doesn't call them updated.
    deleteCursors(connectionId, renamed)
    writeAll(
      UPSERT_PROJECT,
      projects.map(({ id, providerId, source: { externalId, url }, key, name, projectTypeKey = null }) => ({
        id,
        connectionId,
        providerId,
        externalId,
        url,
        key,
        name,
        projectTypeKey,
        now,
      })),
    )
  })
}

/** Selected ones first; without a connection, the projects of all. */
export function listProjectsFromDb(connectionId?: string): Project[] {
  // A missing connection is bound as NULL, which makes the first half of the OR true for every
  // row.
  return statement<ProjectRow>(`
    ${SELECT_PROJECTS}
    WHERE deleted_at IS NULL AND (@connectionId IS NULL OR connection_id = @connectionId)
    ORDER BY selected DESC, key`)
    .all({ connectionId: connectionId ?? null })
    .map(rowToProject)
}

export function listSelectedProjectsFromDb(connectionId: string): Project[] {
  return statement<ProjectRow>(`
    ${SELECT_PROJECTS} WHERE connection_id = ? AND selected = 1 AND deleted_at IS NULL ORDER BY key`)
    .all(connectionId)
    .map(rowToProject)
}

/** Exactly the given projects are selected afterwards. */
export function setSelectedProjectsInDb(connectionId: string, projectIds: readonly string[]): Project[] {
  updateSelectedRowsInDb(
    connectionId,
    listProjectsFromDb(connectionId),
    projectIds,
    'UPDATE projects SET selected = @selected WHERE connection_id = @connectionId AND id = @id',
  )
  // Read again after the update, since a changed selection also changes the order.
  return listProjectsFromDb(connectionId)
}

/**
 * The column is shared with upsertProjects, which sets it to the time of the upsert, so the later
 * of the two calls decides the value.
 */
export function updateProjectLastSyncedAt(
  connectionId: string,
  projectId: string,
  lastSyncedAt: string,
): void {
  statement('UPDATE projects SET last_synced_at = ? WHERE connection_id = ? AND id = ?').run(
    lastSyncedAt,
    connectionId,
    projectId,
  )
}

const LIVE_PROJECTS = 'SELECT id, external_id FROM projects WHERE connection_id = ? AND deleted_at IS NULL'

/** The project keeps its selection, since Jira may have hidden it for an hour only. */
const MARK_PROJECTS = `
  UPDATE projects SET deleted_at = @now
  WHERE id IN (SELECT value FROM json_each(@projectIds))`

const MARK_TICKETS = `
  UPDATE tickets SET deleted_at = @now
  WHERE connection_id = @connectionId AND project_id IN (SELECT value FROM json_each(@projectIds))`

/**
 * The comma pairs every kind with every project: three kinds and two projects give six scopes. A
 * scope is the kind with the project's id directly behind it, so a separator has to be part of the
 * kind.
 */
const DELETE_CURSORS = `
  DELETE FROM sync_metadata
  WHERE connection_id = @connectionId AND scope IN (
    SELECT kind.value || project.value FROM json_each(@kinds) AS kind, json_each(@projectIds) AS project)`

/** Forgets up to when the projects are mirrored, so that the next sync reads all of their tickets anew. */
function deleteCursors(connectionId: string, projects: readonly { id: string }[]): void {
  // Ends early when upsertProjects found nothing renamed.
  if (!projects.length) return
  statement(DELETE_CURSORS).run({
    connectionId,
    kinds: JSON.stringify([syncScopes.project, syncScopes.reconcile, syncScopes.histories]),
    projectIds: JSON.stringify(projects.map(({ id }) => id)),
  })
}

/** Marks the projects that Jira no longer reports as deleted, their tickets too, and says how many they were. */
export function softDeleteMissingProjects(
  connectionId: string,
  reportedExternalIds: ReadonlySet<string>,
): number {
  const missing = listMissingExternalRows<{ id: string; external_id: string }>(
    LIVE_PROJECTS,
    reportedExternalIds,
    connectionId,
  )
  if (!missing.length) return 0
  const projectIds = JSON.stringify(missing.map(({ id }) => id))
  const now = new Date().toISOString()
  // LIVE_PROJECTS no longer lists a project once it is marked. If its tickets were left unmarked
  // by a failure in between, the next call wouldn't come back to them, so all steps share one
  // transaction.
  inTransaction(() => {
    statement(MARK_PROJECTS).run({ projectIds, now })
    statement(MARK_TICKETS).run({ connectionId, projectIds, now })
    // An upsert can bring the project back later; without cursors, its tickets are then read from
    // the start.
    deleteCursors(connectionId, missing)
    suppressLinksOfDeletedTickets(connectionId)
  })
  return missing.length
}
