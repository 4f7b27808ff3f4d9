/*
 * Adds two columns to connections; rows already there get 'local' as auth_mode and NULL as
 * cloud_connection_id.
 */
import type { Database } from 'better-sqlite3'
import { addColumn } from '../schema/columns'

export function migrateCloudConnections(database: Database): void {
  addColumn(database, 'connections', 'auth_mode', `auth_mode TEXT NOT NULL DEFAULT 'local'`)
  addColumn(database, 'connections', 'cloud_connection_id', 'cloud_connection_id TEXT')
}
