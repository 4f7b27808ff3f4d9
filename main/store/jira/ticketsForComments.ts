import { statement } from '../database'
import { syncScopes } from '../sync/syncScopes'

/** A ticket whose comments are to be read. */
export interface TicketForComments {
  id: string
  key: string
  projectId: string
  updatedAt: string
  /** When their last reading began; null for never. */
  syncedAt: string | null
}

const SELECT_TICKETS = `
  SELECT * FROM (
    SELECT id, key, project_id AS projectId, updated_at AS updatedAt, (
             SELECT metadata_json ->> 'syncedAt' FROM sync_metadata
             WHERE connection_id = @connectionId AND scope = '${syncScopes.comments}' || tickets.id
           ) AS syncedAt
    FROM tickets
    WHERE connection_id = @connectionId AND project_id = @projectId AND deleted_at IS NULL)`

const CHANGED_SINCE = `
  ${SELECT_TICKETS} WHERE updatedAt >= @since AND updatedAt >= coalesce(syncedAt, '') ORDER BY updatedAt DESC`

/** The tickets updated since that time and since the last reading of their comments began, newest first. */
export function listTicketsWithNewComments(
  connectionId: string,
  projectId: string,
  since: string,
): TicketForComments[] {
  return statement<TicketForComments>(CHANGED_SINCE).all({ connectionId, projectId, since })
}

const NEVER_READ = `
  ${SELECT_TICKETS} WHERE updatedAt < @before AND syncedAt IS NULL ORDER BY updatedAt DESC LIMIT @limit`

/** The tickets last updated before that time whose comments were never read, newest first. */
export function listTicketsWithUnreadComments(
  connectionId: string,
  projectId: string,
  before: string,
  limit: number,
): TicketForComments[] {
  return statement<TicketForComments>(NEVER_READ).all({ connectionId, projectId, before, limit })
}
