/*
 * Prepares the file for syncing the setup with the cloud: workspaces get their cloud columns, and
 * new tables hold the sync state for each device, the queued operations, the known revisions and
 * the connection bindings. There is no marker, so all of it runs at every start and must do
 * nothing where the layout is current. Columns come first, then the tables, then the columns that
 * those tables gained later.
 */
import type { Database } from 'better-sqlite3'
import { addColumn } from '../schema/columns'

/**
 * The unique index covers only workspaces that have a cloud_workspace_id: any number may be
 * without one, but no two can stand for the same cloud workspace.
 */
const SETUP_SYNC_TABLES = `
  CREATE UNIQUE INDEX IF NOT EXISTS quartzmill_workspaces_cloud_workspace_idx
    ON quartzmill_workspaces (cloud_workspace_id) WHERE cloud_workspace_id IS NOT NULL;

  CREATE TABLE IF NOT EXISTS cloud_setup_sync_state (
    device_id TEXT PRIMARY KEY,
    schema_version INTEGER NOT NULL DEFAULT 2,
    cursor TEXT NOT NULL DEFAULT '0',
    status TEXT NOT NULL DEFAULT 'idle',
    last_error_code TEXT,
    last_error_message TEXT,
    last_synced_at TEXT,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS cloud_setup_operations (
    operation_id TEXT PRIMARY KEY,
    device_id TEXT NOT NULL,
    entity_type TEXT NOT NULL,
    entity_id TEXT NOT NULL,
    parent_id TEXT,
    local_workspace_id TEXT,
    cloud_workspace_id TEXT,
    action TEXT NOT NULL,
    expected_revision INTEGER NOT NULL,
    data_json TEXT,
    content_hash TEXT,
    status TEXT NOT NULL DEFAULT 'pending',
    attempt_count INTEGER NOT NULL DEFAULT 0,
    next_retry_at TEXT,
    last_error_code TEXT,
    current_revision INTEGER,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS cloud_setup_operations_status_retry_idx
    ON cloud_setup_operations (status, next_retry_at, created_at);
  CREATE INDEX IF NOT EXISTS cloud_setup_operations_entity_idx
    ON cloud_setup_operations (entity_type, cloud_workspace_id, entity_id, status);

  CREATE TABLE IF NOT EXISTS cloud_setup_revisions (
    entity_type TEXT NOT NULL,
    cloud_workspace_id TEXT NOT NULL,
    entity_id TEXT NOT NULL,
    parent_id TEXT NOT NULL DEFAULT '',
    revision INTEGER NOT NULL,
    content_hash TEXT,
    deleted_at TEXT,
    updated_at TEXT NOT NULL,
    PRIMARY KEY (entity_type, cloud_workspace_id, entity_id, parent_id)
  );

  CREATE TABLE IF NOT EXISTS cloud_connection_bindings (
    id TEXT PRIMARY KEY,
    cloud_workspace_id TEXT NOT NULL,
    capability TEXT NOT NULL,
    display_name TEXT NOT NULL,
    status TEXT NOT NULL,
    selected INTEGER NOT NULL,
    provider_id TEXT NOT NULL,
    provider_host TEXT NOT NULL,
    grant_display_name TEXT NOT NULL,
    resource_id TEXT NOT NULL,
    resource_type TEXT NOT NULL,
    resource_external_id TEXT NOT NULL,
    resource_display_name TEXT NOT NULL,
    resource_url TEXT,
    resource_status TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS cloud_connection_bindings_workspace_idx
    ON cloud_connection_bindings (cloud_workspace_id, provider_id, capability);
`

export function migrateSetupSyncV2(database: Database): void {
  const add = (column: string, type: string) =>
    addColumn(database, 'quartzmill_workspaces', column, `${column} ${type}`)
  // This has to come before the script, whose first statement indexes the column and would fail
  // without it.
  add('cloud_workspace_id', 'TEXT')
  // SQLite adds a NOT NULL column only with a default, which the rows already there then take:
  // revision 0, and 'local' as the mode below.
  add('cloud_revision', 'INTEGER NOT NULL DEFAULT 0')
  add('cloud_sync_mode', `TEXT NOT NULL DEFAULT 'local'`)
  add('cloud_deleted_at', 'TEXT')
  database.exec(SETUP_SYNC_TABLES)
  // CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so a column written into the
  // script would never reach a file that has the table. The columns from here on are therefore
  // added one by one, in new files too.
  addColumn(database, 'cloud_setup_sync_state', 'user_id', 'user_id TEXT')
  // The account that an operation waits for while another one is signed in.
  addColumn(database, 'cloud_setup_operations', 'user_id', 'user_id TEXT')
  addColumn(database, 'cloud_setup_operations', 'seq', 'seq TEXT')
  // Operations queued before the column existed count as not deleted in the cloud.
  const deletedThere = 'deleted_in_cloud INTEGER NOT NULL DEFAULT 0'
  addColumn(database, 'cloud_setup_operations', 'deleted_in_cloud', deletedThere)
  // These are used for links between people: since when the cloud has one, what it has, and whether it lacks a place
  // here.
  addColumn(database, 'cloud_setup_revisions', 'seq', 'seq TEXT')
  addColumn(database, 'cloud_setup_revisions', 'data_json', 'data_json TEXT')
  addColumn(database, 'cloud_setup_revisions', 'waits', 'waits INTEGER NOT NULL DEFAULT 0')
}
