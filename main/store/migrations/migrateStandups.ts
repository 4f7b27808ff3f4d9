/*
 * Creates the tables for standups, their participants and their assets, with an index for each, as
 * one batch under the marker `standups_v1`. No foreign keys are declared, so deleting a standup
 * removes neither its participants nor its assets. SQLite counts nulls as distinct in a unique
 * constraint, so one standup may have several participants without a Jira user.
 */
import type { Database } from 'better-sqlite3'
import { migrateOnce } from './markers'

/** The tables that the next migration turns into teams, members and their assets. */
const STANDUP_TABLES = `
  CREATE TABLE IF NOT EXISTS standups (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    name TEXT NOT NULL,
    jira_connection_id TEXT,
    jira_project_id TEXT,
    gitlab_connection_id TEXT,
    gitlab_project_ids_json TEXT NOT NULL DEFAULT '[]',
    activity_window_hours INTEGER NOT NULL DEFAULT 24,
    audio_enabled INTEGER NOT NULL DEFAULT 1,
    default_voice_id TEXT,
    default_model_id TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    deleted_at TEXT
  );
  CREATE INDEX IF NOT EXISTS standups_workspace_idx ON standups (quartzmill_workspace_id);

  CREATE TABLE IF NOT EXISTS standup_participants (
    id TEXT PRIMARY KEY,
    standup_id TEXT NOT NULL,
    jira_user_id TEXT,
    gitlab_user_id TEXT,
    display_name TEXT NOT NULL,
    pronunciation TEXT,
    voice_id TEXT,
    avatar_asset_id TEXT,
    sort_order INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    UNIQUE (standup_id, jira_user_id)
  );
  CREATE INDEX IF NOT EXISTS standup_participants_standup_idx ON standup_participants (standup_id);

  CREATE TABLE IF NOT EXISTS standup_assets (
    id TEXT PRIMARY KEY,
    standup_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    participant_id TEXT,
    cue_key TEXT,
    file_path TEXT NOT NULL,
    mime_type TEXT NOT NULL,
    source_text TEXT,
    voice_id TEXT,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS standup_assets_standup_idx ON standup_assets (standup_id);
`

/**
 * `exec` runs the whole batch, where `prepare` would accept only one statement. `IF NOT EXISTS`
 * leaves a table that is already there as it is, so a column added to the text above wouldn't
 * reach it.
 */
export function migrateStandups(database: Database): void {
  migrateOnce(database, 'standups_v1', () => database.exec(STANDUP_TABLES))
}
