/*
 * Builds database files as they looked under older schemas, with a few rows in each, so that a
 * test can open the store on them. Both functions have the shape of the `prepare` parameter of
 * openTestStore, which hands them a new file and closes it before the application opens it. They
 * create their tables without IF NOT EXISTS and share the names user_preferences and connections,
 * so each needs an empty file and they can't be run on the same one. The schemas are written out
 * here in full, so that changes to the current schema don't alter them.
 */
import type { Db } from '../database'

/**
 * The one time used for all rows that have one. Since it lies in the past, a test can tell a time
 * that was carried over from one written while the file was opened. It is placed between quotes in
 * the SQL, and within JSON text too, so it must not contain a quote itself.
 */
const then = '2024-05-01T08:00:00.000Z'

/** A file from before workspaces, full-text search of tickets, soft deletion and line counts. */
export function writeEarliestFile(database: Db): void {
  // Several rows are awkward on purpose of the schema's limits. The two tickets share the key
  // PAY-1, which fits because just connection and external id must be unique, and the manual
  // commit link points to the first. The identity link i2 names a Jira connection that has no row,
  // while i1 names j, which has one. The full-text triggers stand before the commit is inserted,
  // or it would be missing from the index; they tie both tables by rowid. Most inserts name no
  // columns, so their values must follow the order of the CREATE TABLE above them.
  database.exec(`
    CREATE TABLE user_preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL, updated_at TEXT NOT NULL);
    INSERT INTO user_preferences VALUES ('default',
      '{"theme":"glacier","font":"system","appIcon":"sage","jiraAutoSyncIntervalSeconds":600}', '${then}');

    CREATE TABLE connections (id TEXT PRIMARY KEY, provider_id TEXT NOT NULL UNIQUE, display_name TEXT NOT NULL,
      workspace_id TEXT, base_url TEXT, account_email TEXT, status TEXT NOT NULL, last_synced_at TEXT,
      created_at TEXT NOT NULL, updated_at TEXT NOT NULL);
    INSERT INTO connections VALUES
      ('j', 'jira', 'Jira', 'site-1', 'https://team.example', 'ada@team.example', 'connected', NULL,
       '${then}', '${then}'),
      ('g', 'gitlab', 'GitLab', NULL, 'https://git.example', NULL, 'error', '${then}', '${then}', '${then}');

    CREATE TABLE projects (id TEXT PRIMARY KEY, connection_id TEXT NOT NULL, provider_id TEXT NOT NULL,
      external_id TEXT NOT NULL, url TEXT NOT NULL, key TEXT NOT NULL, name TEXT NOT NULL, last_synced_at TEXT,
      UNIQUE (connection_id, external_id));
    INSERT INTO projects VALUES ('j:project:1', 'j', 'jira', '1', 'https://team.example/PAY', 'PAY', 'Payments', NULL);

    CREATE TABLE tickets (id TEXT PRIMARY KEY, connection_id TEXT NOT NULL, project_id TEXT NOT NULL, sprint_id TEXT,
      provider_id TEXT NOT NULL, external_id TEXT NOT NULL, url TEXT NOT NULL, key TEXT NOT NULL, title TEXT NOT NULL,
      description_md TEXT NOT NULL, status_id TEXT NOT NULL, assignee_id TEXT, reporter_id TEXT, priority TEXT,
      labels_json TEXT NOT NULL, custom_fields_json TEXT NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
      UNIQUE (connection_id, external_id));
    INSERT INTO tickets VALUES
      ('j:ticket:10', 'j', 'j:project:1', NULL, 'jira', '10', 'https://team.example/PAY-1', 'PAY-1',
       'Refunds arrive twice', '', 's', NULL, NULL, NULL, '[]', '{}', '${then}', '${then}'),
      ('j:ticket:11', 'j', 'j:project:1', NULL, 'jira', '11', 'https://team.example/PAY-1', 'PAY-1',
       'The same key again', '', 's', NULL, NULL, NULL, '[]', '{}', '${then}', '${then}');

    CREATE TABLE confluence_docs (id TEXT PRIMARY KEY, connection_id TEXT NOT NULL, provider_id TEXT NOT NULL,
      external_id TEXT NOT NULL, url TEXT NOT NULL, title TEXT NOT NULL, space_id TEXT NOT NULL,
      updated_at TEXT NOT NULL, UNIQUE (connection_id, external_id));
    INSERT INTO confluence_docs VALUES
      ('j:confluence-doc:5', 'j', 'confluence', '5', 'https://team.example/5', 'Refund rules', 'PAY', '${then}');

    CREATE TABLE git_commits (id TEXT PRIMARY KEY, connection_id TEXT NOT NULL, project_id TEXT NOT NULL,
      sha TEXT NOT NULL, short_sha TEXT NOT NULL, title TEXT NOT NULL, message TEXT NOT NULL,
      author_name TEXT NOT NULL, author_email TEXT, author_user_id TEXT, committed_at TEXT NOT NULL,
      parent_shas_json TEXT NOT NULL, web_url TEXT NOT NULL, synced_at TEXT NOT NULL, UNIQUE (project_id, sha));
    CREATE VIRTUAL TABLE git_commits_fts USING fts5(title, message, author_name);
    CREATE TRIGGER git_commits_fts_ai AFTER INSERT ON git_commits BEGIN
      INSERT INTO git_commits_fts (rowid, title, message, author_name)
      VALUES (new.rowid, new.title, new.message, new.author_name); END;
    CREATE TRIGGER git_commits_fts_ad AFTER DELETE ON git_commits BEGIN
      DELETE FROM git_commits_fts WHERE rowid = old.rowid; END;
    INSERT INTO git_commits VALUES ('c1', 'g', 'p', 'abc123', 'abc', 'Pay refunds once', 'Pay refunds once', 'Ada', NULL,
      NULL, '${then}', '[]', 'https://git.example/abc', '${then}');

    CREATE TABLE commit_ticket_links (id TEXT PRIMARY KEY, commit_id TEXT NOT NULL, ticket_id TEXT NOT NULL,
      jira_key TEXT NOT NULL, link_source TEXT NOT NULL, confidence TEXT, created_at TEXT NOT NULL,
      UNIQUE (commit_id, ticket_id));
    INSERT INTO commit_ticket_links VALUES ('l1', 'c1', 'j:ticket:10', 'PAY-1', 'manual', NULL, '${then}');

    CREATE TABLE identity_links (id TEXT PRIMARY KEY, jira_connection_id TEXT NOT NULL, jira_user_id TEXT NOT NULL,
      gitlab_connection_id TEXT NOT NULL, gitlab_user_id TEXT NOT NULL, link_source TEXT NOT NULL, confidence TEXT,
      created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
      UNIQUE (jira_connection_id, jira_user_id, gitlab_connection_id),
      UNIQUE (gitlab_connection_id, gitlab_user_id, jira_connection_id));
    INSERT INTO identity_links VALUES
      ('i1', 'j', 'ada', 'g', 'ada', 'manual', NULL, '${then}', '${then}'),
      ('i2', 'removed', 'bo', 'g', 'bo', 'manual', NULL, '${then}', '${then}');
  `)
}

/** What standups left in a file from before teams, when the theme was still the application's. */
export function writeStandupFile(database: Db): void {
  // All the standup data hangs on t1, a standup in workspace w2: participant p1, asset a1, which
  // also names p1, and a brief with an empty list. Inserts that name their columns leave the
  // others to the defaults, so t1 has a window of 24 hours, audio switched on and no GitLab
  // projects. Themes stand in two places: vhs-dark in the row 'app' and chaos in 'workspace:w2',
  // while 'workspace:default' has just a sync interval. The table connections is created but stays
  // empty, and allows one connection per provider in each workspace, not one in the whole file.
  database.exec(`
    CREATE TABLE user_preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL, updated_at TEXT NOT NULL);
    INSERT INTO user_preferences VALUES
      ('workspaces_v1', '{"migratedAt":"${then}"}', '${then}'),
      ('workspaces_phase5_v1', '1', '${then}'),
      ('standups_v1', '1', '${then}'),
      ('app', '{"theme":"vhs-dark","font":"inter","appIcon":"rose","agentRailWidth":900}', '${then}'),
      ('workspace:default', '{"jiraAutoSyncIntervalSeconds":60}', '${then}'),
      ('workspace:w2', '{"theme":"chaos"}', '${then}'),
      ('agent-context-notes:w2', 'We ship on Thursdays', '${then}');

    CREATE TABLE quartzmill_workspaces (id TEXT PRIMARY KEY, name TEXT NOT NULL, slug TEXT NOT NULL, icon TEXT,
      sort_order INTEGER NOT NULL DEFAULT 0, created_at TEXT NOT NULL, updated_at TEXT NOT NULL, accent_color TEXT);
    INSERT INTO quartzmill_workspaces VALUES
      ('default', 'Home', 'home-default', NULL, 0, '${then}', '${then}', NULL),
      ('w2', 'Clients', 'clients-w2', 'rocket', 1, '${then}', '${then}', '#fff');

    CREATE TABLE connections (id TEXT PRIMARY KEY, quartzmill_workspace_id TEXT NOT NULL, provider_id TEXT NOT NULL,
      display_name TEXT NOT NULL, atlassian_site_id TEXT, base_url TEXT, account_email TEXT, status TEXT NOT NULL,
      last_synced_at TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
      auth_mode TEXT NOT NULL DEFAULT 'local', UNIQUE (quartzmill_workspace_id, provider_id));

    CREATE TABLE agent_messages (id TEXT PRIMARY KEY, quartzmill_workspace_id TEXT NOT NULL, role TEXT NOT NULL,
      content TEXT NOT NULL, created_at TEXT NOT NULL);
    INSERT INTO agent_messages VALUES ('m1', 'w2', 'user', 'What is late?', '${then}');

    CREATE TABLE standups (id TEXT PRIMARY KEY, quartzmill_workspace_id TEXT NOT NULL, name TEXT NOT NULL,
      jira_connection_id TEXT, jira_project_id TEXT, gitlab_connection_id TEXT,
      gitlab_project_ids_json TEXT NOT NULL DEFAULT '[]', activity_window_hours INTEGER NOT NULL DEFAULT 24,
      audio_enabled INTEGER NOT NULL DEFAULT 1, default_voice_id TEXT, default_model_id TEXT,
      created_at TEXT NOT NULL, updated_at TEXT NOT NULL, deleted_at TEXT);
    CREATE INDEX standups_workspace_idx ON standups (quartzmill_workspace_id);
    INSERT INTO standups (id, quartzmill_workspace_id, name, created_at, updated_at)
      VALUES ('t1', 'w2', 'Platform', '${then}', '${then}');

    CREATE TABLE standup_participants (id TEXT PRIMARY KEY, standup_id TEXT NOT NULL, jira_user_id TEXT,
      gitlab_user_id TEXT, display_name TEXT NOT NULL, pronunciation TEXT, voice_id TEXT, avatar_asset_id TEXT,
      sort_order INTEGER NOT NULL DEFAULT 0, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
      UNIQUE (standup_id, jira_user_id));
    INSERT INTO standup_participants (id, standup_id, jira_user_id, display_name, created_at, updated_at)
      VALUES ('p1', 't1', 'ada', 'Ada', '${then}', '${then}');

    CREATE TABLE standup_assets (id TEXT PRIMARY KEY, standup_id TEXT NOT NULL, kind TEXT NOT NULL, participant_id TEXT,
      cue_key TEXT, file_path TEXT NOT NULL, mime_type TEXT NOT NULL, source_text TEXT, voice_id TEXT,
      created_at TEXT NOT NULL);
    INSERT INTO standup_assets (id, standup_id, kind, participant_id, file_path, mime_type, created_at)
      VALUES ('a1', 't1', 'avatar', 'p1', 'ada.png', 'image/png', '${then}');

    CREATE TABLE standup_briefs (standup_id TEXT PRIMARY KEY, generated_at TEXT NOT NULL, briefs_json TEXT NOT NULL);
    INSERT INTO standup_briefs VALUES ('t1', '${then}', '[]');
  `)
}
