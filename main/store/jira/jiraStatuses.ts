import type { Status, StatusCategory } from '../../../shared/jira/jiraTickets'
import { statement, writeAll } from '../database'

const UPSERT_STATUS = `
  INSERT INTO statuses (id, connection_id, project_id, provider_id, external_id, name, category)
  VALUES (@id, @connectionId, @projectId, 'jira', @id, @name, @category)
  ON CONFLICT (connection_id, external_id, project_id) DO UPDATE SET
    name = excluded.name, category = excluded.category`

export function upsertStatuses(connectionId: string, projectId: string, statuses: readonly Status[]): void {
  writeAll(
    UPSERT_STATUS,
    statuses.map(({ id, name, category }) => ({ id, connectionId, projectId, name, category })),
  )
}

/** "Unknown" when it isn't cached: a ticket can name a status that its project's last sync did not list. */
export function getStatusFromDb(statusId: string): Status {
  const row = statement<Status>('SELECT id, name, category FROM statuses WHERE id = ?').get(statusId)
  return row ?? { id: statusId, name: 'Unknown', category: 'other' }
}

export function statusCategoryFromDb(statusId: string): StatusCategory {
  return getStatusFromDb(statusId).category
}
