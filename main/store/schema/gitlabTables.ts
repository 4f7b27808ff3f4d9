/** What is mirrored of GitLab, and its links to Jira's people and tickets. */
export const GITLAB_TABLES = `
  CREATE TABLE IF NOT EXISTS gitlab_projects (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    path_with_namespace TEXT NOT NULL,
    name TEXT NOT NULL,
    web_url TEXT NOT NULL,
    default_branch TEXT,
    visibility TEXT,
    clone_url_https TEXT,
    selected INTEGER NOT NULL DEFAULT 0,
    mirror_path TEXT,
    mirror_status TEXT NOT NULL DEFAULT 'none',
    mirror_error TEXT,
    last_synced_at TEXT,
    last_fetched_at TEXT,
    last_activity_at TEXT,
    repository_size_bytes INTEGER,
    deleted_at TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS gitlab_projects_connection_idx ON gitlab_projects (connection_id);

  CREATE TABLE IF NOT EXISTS gitlab_users (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    provider_id TEXT NOT NULL,
    external_id TEXT NOT NULL,
    username TEXT NOT NULL,
    display_name TEXT NOT NULL,
    email TEXT,
    avatar_url TEXT,
    UNIQUE (connection_id, external_id)
  );
  CREATE INDEX IF NOT EXISTS gitlab_users_connection_idx ON gitlab_users (connection_id);

  CREATE TABLE IF NOT EXISTS git_commits (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    sha TEXT NOT NULL,
    short_sha TEXT NOT NULL,
    title TEXT NOT NULL,
    message TEXT NOT NULL,
    author_name TEXT NOT NULL,
    author_email TEXT,
    author_user_id TEXT,
    committed_at TEXT NOT NULL,
    parent_shas_json TEXT NOT NULL,
    web_url TEXT NOT NULL,
    synced_at TEXT NOT NULL,
    UNIQUE (project_id, sha)
  );
  CREATE INDEX IF NOT EXISTS git_commits_project_idx ON git_commits (project_id, committed_at);

  CREATE TABLE IF NOT EXISTS identity_links (
    id TEXT PRIMARY KEY,
    jira_connection_id TEXT NOT NULL,
    jira_user_id TEXT NOT NULL,
    gitlab_connection_id TEXT NOT NULL,
    gitlab_user_id TEXT NOT NULL,
    link_source TEXT NOT NULL,
    confidence TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    UNIQUE (jira_connection_id, jira_user_id, gitlab_connection_id),
    UNIQUE (gitlab_connection_id, gitlab_user_id, jira_connection_id)
  );

  CREATE TABLE IF NOT EXISTS commit_ticket_links (
    id TEXT PRIMARY KEY,
    commit_id TEXT NOT NULL,
    ticket_id TEXT NOT NULL,
    jira_key TEXT NOT NULL,
    link_source TEXT NOT NULL,
    confidence TEXT,
    suppressed INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    UNIQUE (commit_id, ticket_id)
  );

  CREATE TABLE IF NOT EXISTS gitlab_merge_requests (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    project_id TEXT NOT NULL,
    iid INTEGER NOT NULL,
    title TEXT NOT NULL,
    description TEXT NOT NULL,
    state TEXT NOT NULL,
    source_branch TEXT NOT NULL,
    target_branch TEXT NOT NULL,
    author_name TEXT,
    author_username TEXT,
    merged_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    web_url TEXT NOT NULL,
    UNIQUE (project_id, iid)
  );
  CREATE INDEX IF NOT EXISTS gitlab_merge_requests_connection_updated_idx
    ON gitlab_merge_requests (connection_id, updated_at);

  CREATE TABLE IF NOT EXISTS mr_ticket_links (
    id TEXT PRIMARY KEY,
    merge_request_id TEXT NOT NULL,
    ticket_id TEXT NOT NULL,
    jira_key TEXT NOT NULL,
    link_source TEXT NOT NULL,
    confidence TEXT,
    created_at TEXT NOT NULL,
    UNIQUE (merge_request_id, ticket_id)
  );
  CREATE INDEX IF NOT EXISTS mr_ticket_links_ticket_idx ON mr_ticket_links (ticket_id);
  CREATE INDEX IF NOT EXISTS mr_ticket_links_jira_key_idx ON mr_ticket_links (jira_key);

  CREATE TABLE IF NOT EXISTS commit_changed_paths (
    id TEXT PRIMARY KEY,
    commit_id TEXT NOT NULL,
    path TEXT NOT NULL,
    change_type TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS commit_changed_paths_commit_idx ON commit_changed_paths (commit_id);
`
