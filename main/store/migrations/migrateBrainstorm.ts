/*
 * Creates the tables for brainstorm sessions and for the resources, messages and ticket drafts
 * that belong to them. They run as one script under the marker brainstorm_v1, which is noted only
 * after the script succeeds.
 */
import type { Database } from 'better-sqlite3'
import { migrateOnce } from './markers'

/**
 * Rows refer to their session by session_id alone, with no foreign key, so SQLite neither refuses
 * a row without a session nor deletes any along with one. The UNIQUE rule lets a resource be
 * attached to a session just once.
 */
const BRAINSTORM_TABLES = `
  CREATE TABLE IF NOT EXISTS brainstorm_sessions (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    title TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'active',
    model_id TEXT,
    context_markdown TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    deleted_at TEXT
  );
  CREATE INDEX IF NOT EXISTS brainstorm_sessions_workspace_idx
    ON brainstorm_sessions (quartzmill_workspace_id);

  CREATE TABLE IF NOT EXISTS brainstorm_resources (
    id TEXT PRIMARY KEY,
    session_id TEXT NOT NULL,
    resource_type TEXT NOT NULL,
    resource_id TEXT NOT NULL,
    label TEXT NOT NULL,
    added_at TEXT NOT NULL,
    UNIQUE (session_id, resource_type, resource_id)
  );
  CREATE INDEX IF NOT EXISTS brainstorm_resources_session_idx ON brainstorm_resources (session_id);

  CREATE TABLE IF NOT EXISTS brainstorm_messages (
    id TEXT PRIMARY KEY,
    session_id TEXT NOT NULL,
    role TEXT NOT NULL,
    content TEXT NOT NULL,
    tool_calls_json TEXT,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS brainstorm_messages_session_created_idx
    ON brainstorm_messages (session_id, created_at);

  CREATE TABLE IF NOT EXISTS brainstorm_ticket_drafts (
    id TEXT PRIMARY KEY,
    session_id TEXT NOT NULL,
    title TEXT NOT NULL,
    description_markdown TEXT NOT NULL,
    issue_type TEXT,
    jira_project_id TEXT,
    priority_name TEXT,
    labels_json TEXT NOT NULL DEFAULT '[]',
    status TEXT NOT NULL DEFAULT 'draft',
    jira_ticket_id TEXT,
    jira_key TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS brainstorm_ticket_drafts_session_idx ON brainstorm_ticket_drafts (session_id);
`

/**
 * A file that has the marker never runs the script again, so a column added to it would reach new
 * files only; later columns need a step of their own, as addBrainstormColumns is.
 */
export function migrateBrainstorm(database: Database): void {
  migrateOnce(database, 'brainstorm_v1', () => database.exec(BRAINSTORM_TABLES))
}
