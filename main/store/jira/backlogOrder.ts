import { statement } from '../database'

const SELECT_ORDER = `
  SELECT id FROM tickets WHERE connection_id = ? AND project_id = ? AND deleted_at IS NULL
  ORDER BY custom_fields_json ->> 'rank' ASC NULLS LAST, updated_at DESC, key`

/** A project's tickets by their rank. Those that have none follow, newest update first. */
export function listTicketIdsInBacklogOrder(connectionId: string, projectId: string): string[] {
  return statement<string>(SELECT_ORDER).pluck().all(connectionId, projectId)
}

const SAVE_RANKS = `
  UPDATE tickets SET custom_fields_json = json_set(custom_fields_json, '$.rank', place.key + 1)
  FROM json_each(?) AS place
  WHERE tickets.id = place.value AND custom_fields_json ->> 'rank' IS NOT place.key + 1`

/** Ranks the tickets from 1 on. */
export function saveBacklogOrder(ticketIds: readonly string[]): void {
  statement(SAVE_RANKS).run(JSON.stringify(ticketIds))
}

export function setTicketUpdatedAt(ticketId: string, updatedAt: string): void {
  statement('UPDATE tickets SET updated_at = ? WHERE id = ?').run(updatedAt, ticketId)
}
