/*
 * Inserts the default workspace under its fixed id; when the row is there already, the conflict on
 * `id` leaves it as it is, a changed name included.
 */
import type { Database } from 'better-sqlite3'

export const DEFAULT_WORKSPACE_ID = 'default'

const INSERT_DEFAULT_WORKSPACE = `
  INSERT INTO quartzmill_workspaces (id, name, slug, sort_order, created_at, updated_at)
  VALUES ('${DEFAULT_WORKSPACE_ID}', 'Default', 'default', 0, @now, @now)
  ON CONFLICT (id) DO NOTHING`

export function ensureDefaultWorkspaceExists(database: Database, now = new Date().toISOString()): void {
  database.prepare(INSERT_DEFAULT_WORKSPACE).run({ now })
}
