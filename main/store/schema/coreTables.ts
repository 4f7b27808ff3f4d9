/** Preferences, connections with their secrets, and the records of syncs. */
export const CORE_TABLES = `
  CREATE TABLE IF NOT EXISTS user_preferences (
    key TEXT PRIMARY KEY,
    value TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  -- The layout from before workspaces: the workspace migration rebuilds it, on a new database too.
  CREATE TABLE IF NOT EXISTS connections (
    id TEXT PRIMARY KEY,
    provider_id TEXT NOT NULL UNIQUE,
    display_name TEXT NOT NULL,
    workspace_id TEXT,
    base_url TEXT,
    account_email TEXT,
    status TEXT NOT NULL,
    last_synced_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS credential_key (
    id TEXT PRIMARY KEY,
    key_base64 TEXT NOT NULL,
    created_at TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS credential_secrets (
    connection_id TEXT NOT NULL,
    name TEXT NOT NULL,
    nonce_base64 TEXT NOT NULL,
    ciphertext_base64 TEXT NOT NULL,
    tag_base64 TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    PRIMARY KEY (connection_id, name)
  );
  CREATE INDEX IF NOT EXISTS credential_secrets_connection_idx ON credential_secrets (connection_id);

  CREATE TABLE IF NOT EXISTS sync_metadata (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    scope TEXT NOT NULL,
    metadata_json TEXT NOT NULL,
    last_synced_at TEXT NOT NULL,
    UNIQUE (connection_id, scope)
  );
  CREATE INDEX IF NOT EXISTS sync_metadata_connection_idx ON sync_metadata (connection_id);

  CREATE TABLE IF NOT EXISTS sync_runs (
    id TEXT PRIMARY KEY,
    workspace_id TEXT NOT NULL,
    connection_id TEXT,
    provider_id TEXT NOT NULL,
    scope_type TEXT NOT NULL,
    scope_key TEXT NOT NULL,
    trigger TEXT NOT NULL,
    status TEXT NOT NULL,
    started_at TEXT NOT NULL,
    finished_at TEXT,
    summary_json TEXT NOT NULL,
    error_message TEXT
  );
  CREATE INDEX IF NOT EXISTS sync_runs_workspace_started_idx ON sync_runs (workspace_id, started_at DESC);
  CREATE INDEX IF NOT EXISTS sync_runs_workspace_provider_idx
    ON sync_runs (workspace_id, provider_id, status, started_at DESC);

  CREATE TABLE IF NOT EXISTS sync_freshness (
    id TEXT PRIMARY KEY,
    workspace_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    scope_type TEXT NOT NULL,
    scope_key TEXT NOT NULL,
    freshness TEXT NOT NULL,
    last_checked_at TEXT,
    last_synced_at TEXT,
    next_check_at TEXT,
    pending_summary_json TEXT NOT NULL,
    error_message TEXT,
    updated_at TEXT NOT NULL,
    UNIQUE (workspace_id, provider_id, scope_type, scope_key)
  );
  CREATE INDEX IF NOT EXISTS sync_freshness_workspace_idx
    ON sync_freshness (workspace_id, provider_id, updated_at DESC);
`
