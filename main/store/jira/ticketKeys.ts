import { statement } from '../database'

/** Deleted tickets too: a commit may still name them. */
export function listKnownJiraKeysFromDb(connectionId: string): Set<string> {
  const keys = statement<string>('SELECT key FROM tickets WHERE connection_id = ?').pluck()
  return new Set(keys.all(connectionId))
}

const TICKETS_BY_KEY = `
  SELECT key, id FROM tickets WHERE connection_id = ? AND key IN (SELECT value FROM json_each(?))`

/** A key that names no ticket is missing from the map. */
export function findTicketIdsByJiraKeys(connectionId: string, keys: readonly string[]): Map<string, string> {
  const rows = statement<[key: string, id: string]>(TICKETS_BY_KEY).raw()
  return new Map(rows.all(connectionId, JSON.stringify([...new Set(keys)])))
}
