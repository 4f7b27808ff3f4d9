/*
 * Stores the Confluence spaces of a connection and lists them by key, with Confluence's own ids in
 * place of the stored ones.
 */
import { statement, writeAll } from '../database'

/** `id` is Confluence's own. */
export interface ConfluenceSpace {
  id: string
  key: string
  name: string
}

/**
 * Space 9 of connection `c` is stored as `c:confluence-space:9`. When it comes again, its row
 * keeps that id and takes the new key and name.
 */
const UPSERT_SPACE = `
  INSERT INTO confluence_spaces (id, connection_id, provider_id, external_id, key, name)
  VALUES (@connectionId || ':confluence-space:' || @id, @connectionId, 'confluence', @id, @key, @name)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET key = excluded.key, name = excluded.name`

export function upsertConfluenceSpaces(connectionId: string, spaces: readonly ConfluenceSpace[]): void {
  writeAll(
    UPSERT_SPACE,
    spaces.map(({ id, key, name }) => ({ connectionId, id, key, name })),
  )
}

export function listConfluenceSpacesFromDb(connectionId: string): ConfluenceSpace[] {
  return statement<ConfluenceSpace>(
    'SELECT external_id AS id, key, name FROM confluence_spaces WHERE connection_id = ? ORDER BY key',
  ).all(connectionId)
}
