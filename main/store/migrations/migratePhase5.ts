/*
 * Creates the table of agent messages and gives workspaces an accent color, both under one marker.
 * The columns tool_calls_json and conversation_id aren't here, since addAgentMessageColumns runs
 * later in the list of steps.
 */
import type { Database } from 'better-sqlite3'
import { addColumn } from '../schema/columns'
import { migrateOnce } from './markers'

const MESSAGE_TABLE = `
  CREATE TABLE IF NOT EXISTS agent_messages (
    id TEXT PRIMARY KEY,
    quartzmill_workspace_id TEXT NOT NULL,
    role TEXT NOT NULL,
    content TEXT NOT NULL,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS agent_messages_workspace_created_idx
    ON agent_messages (quartzmill_workspace_id, created_at);
`

export function migratePhase5(database: Database): void {
  migrateOnce(database, 'workspaces_phase5_v1', () => {
    database.exec(MESSAGE_TABLE)
    addColumn(database, 'quartzmill_workspaces', 'accent_color', 'accent_color TEXT')
  })
}
