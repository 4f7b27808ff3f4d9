import type { Status, StatusCategory } from '../../../shared/jira/jiraTickets'
import { inTransaction, statement, writeAll } from '../database'
import { asBrought, updateChanged } from '../updateChanged'

const UPSERT_STATUS = `
  INSERT INTO statuses (id, connection_id, project_id, provider_id, external_id, name, category)
  VALUES (@id, @connectionId, @projectId, 'jira', @id, @name, @category)
  ON CONFLICT (connection_id, external_id, project_id)
  ${updateChanged({ ...asBrought('name', 'category'), from_history: '0' })}`

/** Stores the statuses that a project has now. */
export function upsertStatuses(connectionId: string, projectId: string, statuses: readonly Status[]): void {
  const rows = statuses.map(({ id, name, category }) => ({ id, connectionId, projectId, name, category }))
  storeStatuses(UPSERT_STATUS, rows)
}

export interface NamedStatus {
  id: string
  /** The end of its id: projects that share the status have it in common. */
  externalId: string
  name: string
  /** Whether entering it resolved a ticket. */
  isDone: boolean
}

const LEARN_STATUS = `
  INSERT INTO statuses (id, connection_id, project_id, provider_id, external_id, name, category, from_history)
  VALUES (@id, @connectionId, @projectId, 'jira', @id, @name, @category, 1)
  ON CONFLICT (connection_id, external_id, project_id) ${updateChanged(asBrought('name', 'category'))}`

const CLEAR_STATUSES = `
  SELECT id FROM statuses
  WHERE id IN (SELECT value FROM json_each(?)) AND (from_history = 0 OR category <> 'other')`

const KNOWN_ELSEWHERE = `
  SELECT name, category FROM statuses
  WHERE connection_id = @connectionId AND category <> 'other' AND substr(id, -length(@ending)) = @ending
  ORDER BY from_history LIMIT 1`

/**
 * Stores statuses that only histories name: of an earlier workflow, or of the project that a ticket came from. What the
 * project itself says of a status holds.
 */
export function learnStatuses(
  connectionId: string,
  projectId: string,
  statuses: readonly NamedStatus[],
): void {
  const ids = JSON.stringify(statuses.map(({ id }) => id))
  const clear = new Set(statement<string>(CLEAR_STATUSES).pluck().all(ids))
  const unclear = statuses.filter(({ id }) => !clear.has(id))
  const rows = unclear.map(({ id, externalId, name, isDone }) => {
    const category: StatusCategory = isDone ? 'done' : 'other'
    const known = statement<Pick<Status, 'name' | 'category'>>(KNOWN_ELSEWHERE)
    const elsewhere = known.get({ connectionId, ending: `:${externalId}` })
    return { id, connectionId, projectId, name, category, ...elsewhere }
  })
  storeStatuses(LEARN_STATUS, rows)
}

const PASS_ON_CATEGORIES = `
  UPDATE ticket_status_events SET to_status_category = status.category
  FROM statuses AS status
  WHERE status.id = to_status_id AND to_status_id IN (SELECT value FROM json_each(?))
        AND to_status_category <> status.category`

/** Passes new categories on to the stored moves, which hold the category of the status that they lead to. */
function storeStatuses(sql: string, rows: readonly Pick<Status, 'id' | 'category'>[]): void {
  inTransaction(() => {
    const changed = rows.filter(({ id, category }) => statusCategoryFromDb(id) !== category)
    writeAll(sql, rows)
    if (changed.length) statement(PASS_ON_CATEGORIES).run(JSON.stringify(changed.map(({ id }) => id)))
  })
}

/** "Unknown" when it isn't cached: a ticket can name a status that its project's last sync did not list. */
export function getStatusFromDb(statusId: string): Status {
  const row = statement<Status>('SELECT id, name, category FROM statuses WHERE id = ?').get(statusId)
  return row ?? { id: statusId, name: 'Unknown', category: 'other' }
}

export function statusCategoryFromDb(statusId: string): StatusCategory {
  return getStatusFromDb(statusId).category
}
