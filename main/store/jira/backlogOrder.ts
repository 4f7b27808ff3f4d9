import { inTransaction, statement } from '../database'

interface BacklogPlace {
  id: string
  rank: number | null
}

const SELECT_ORDER = `
  SELECT id, custom_fields_json ->> 'rank' AS rank FROM tickets
  WHERE connection_id = ? AND project_id = ? AND deleted_at IS NULL
  ORDER BY rank ASC NULLS LAST, updated_at DESC, key`

/** A project's tickets by their rank. Those that have none follow, newest update first. */
export function listBacklogOrder(connectionId: string, projectId: string): BacklogPlace[] {
  return statement<BacklogPlace>(SELECT_ORDER).all(connectionId, projectId)
}

/** After a plain join, SQLite would go through the whole list for each ticket of the connection. */
const SAVE_RANKS = `
  WITH places AS MATERIALIZED (
    SELECT tickets.id AS ticket, row_number() OVER (ORDER BY listed.key) AS place
    FROM json_each(@ticketIds) AS listed CROSS JOIN tickets ON tickets.id = listed.value
    WHERE connection_id = @connectionId AND project_id = @projectId AND deleted_at IS NULL)
  UPDATE tickets SET custom_fields_json = json_set(custom_fields_json, '$.rank', place)
  FROM places WHERE id = ticket AND custom_fields_json ->> 'rank' IS NOT place
  RETURNING id`

const DROP_RANKS = `
  UPDATE tickets SET custom_fields_json = json_remove(custom_fields_json, '$.rank')
  WHERE connection_id = @connectionId AND project_id = @projectId AND custom_fields_json ->> 'rank' IS NOT NULL
        AND id NOT IN (SELECT value FROM json_each(@ticketIds))
  RETURNING id`

/**
 * Ranks a project's tickets from 1 on. All others of the project lose their rank. Returns those whose rank is another
 * one now.
 */
export function saveBacklogOrder(
  connectionId: string,
  projectId: string,
  ticketIds: readonly string[],
): string[] {
  const values = { connectionId, projectId, ticketIds: JSON.stringify(ticketIds) }
  return inTransaction(() =>
    [SAVE_RANKS, DROP_RANKS].flatMap(sql => statement<string>(sql).pluck().all(values)),
  )
}

export function setTicketUpdatedAt(ticketId: string, updatedAt: string): void {
  statement('UPDATE tickets SET updated_at = ? WHERE id = ?').run(updatedAt, ticketId)
}
