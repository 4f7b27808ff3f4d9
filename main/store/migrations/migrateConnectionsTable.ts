/*
 * Rebuilds the connections table of the earliest layout so that each connection belongs to a
 * workspace.
 */
import type { Database } from 'better-sqlite3'
import { columnExists } from '../schema/columns'

/**
 * SQLite can't drop a UNIQUE rule from a table, so the rows are copied to a new one that takes the
 * old name. The former workspace_id becomes atlassian_site_id.
 */
const REBUILD = `
  CREATE TABLE connections_migrated (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    display_name TEXT NOT NULL,
    atlassian_site_id TEXT,
    base_url TEXT,
    account_email TEXT,
    status TEXT NOT NULL,
    last_synced_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    UNIQUE (quartzmill_workspace_id, provider_id)
  );
  INSERT INTO connections_migrated
    SELECT id, 'default', provider_id, display_name, workspace_id, base_url, account_email, status,
           last_synced_at, created_at, updated_at
    FROM connections;
  DROP TABLE connections;
  ALTER TABLE connections_migrated RENAME TO connections;
`

/** Allows one connection for each provider and workspace, instead of one for each provider. */
export function migrateConnectionsTable(database: Database): void {
  // The column exists only after the rebuild, so it serves as the marker.
  if (!columnExists(database, 'connections', 'quartzmill_workspace_id')) database.exec(REBUILD)
}
