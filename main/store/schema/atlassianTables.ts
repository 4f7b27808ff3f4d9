/** What is mirrored of Jira and Confluence. */
export const ATLASSIAN_TABLES = `
  CREATE TABLE IF NOT EXISTS projects (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    url TEXT NOT NULL,
    key TEXT NOT NULL,
    name TEXT NOT NULL,
    selected INTEGER NOT NULL DEFAULT 0,
    last_synced_at TEXT,
    deleted_at TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS projects_connection_idx ON projects (connection_id);

  CREATE TABLE IF NOT EXISTS statuses (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    project_id TEXT,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    name TEXT NOT NULL,
    category TEXT NOT NULL,
    UNIQUE (connection_id, external_id, project_id)
  );
  CREATE INDEX IF NOT EXISTS statuses_connection_idx ON statuses (connection_id);

  CREATE TABLE IF NOT EXISTS users (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    display_name TEXT NOT NULL,
    email TEXT,
    avatar_url TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS users_connection_idx ON users (connection_id);

  CREATE TABLE IF NOT EXISTS sprints (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    url TEXT NOT NULL,
    name TEXT NOT NULL,
    state TEXT NOT NULL,
    starts_at TEXT,
    ends_at TEXT,
    goal TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS sprints_connection_idx ON sprints (connection_id);

  CREATE TABLE IF NOT EXISTS tickets (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    sprint_id TEXT,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    url TEXT NOT NULL,
    key TEXT NOT NULL,
    title TEXT NOT NULL,
    description_md TEXT NOT NULL,
    status_id TEXT NOT NULL,
    assignee_id TEXT,
    reporter_id TEXT,
    priority TEXT,
    labels_json TEXT NOT NULL,
    custom_fields_json TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    deleted_at TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS tickets_connection_idx ON tickets (connection_id);
  CREATE INDEX IF NOT EXISTS tickets_project_idx ON tickets (project_id);
  CREATE INDEX IF NOT EXISTS tickets_updated_idx ON tickets (updated_at);

  CREATE TABLE IF NOT EXISTS comments (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    ticket_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    author_id TEXT NOT NULL,
    body_md TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS comments_ticket_idx ON comments (ticket_id);

  CREATE TABLE IF NOT EXISTS ticket_status_events (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    ticket_id TEXT NOT NULL,
    history_id TEXT NOT NULL,
    item_index INTEGER NOT NULL,
    actor_user_id TEXT,
    from_status_id TEXT,
    to_status_id TEXT NOT NULL,
    to_status_category TEXT NOT NULL,
    created_at TEXT NOT NULL,
    UNIQUE (connection_id, ticket_id, history_id, item_index)
  );
  CREATE INDEX IF NOT EXISTS ticket_status_events_connection_created_idx
    ON ticket_status_events (connection_id, created_at);
  CREATE INDEX IF NOT EXISTS ticket_status_events_actor_idx
    ON ticket_status_events (connection_id, actor_user_id, created_at);

  CREATE TABLE IF NOT EXISTS confluence_spaces (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    key TEXT NOT NULL,
    name TEXT NOT NULL,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS confluence_spaces_connection_idx ON confluence_spaces (connection_id);

  CREATE TABLE IF NOT EXISTS confluence_docs (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    url TEXT NOT NULL,
    title TEXT NOT NULL,
    space_id TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    body_md TEXT,
    version INTEGER,
    body_format INTEGER,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS confluence_docs_connection_idx ON confluence_docs (connection_id);
  CREATE INDEX IF NOT EXISTS confluence_docs_updated_idx ON confluence_docs (updated_at);
`
