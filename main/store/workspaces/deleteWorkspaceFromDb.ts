import type { Database } from 'better-sqlite3'
import { formerConnectionsKey } from '../connections/formerConnections'
import { notesKey } from './preferenceRows'

const OF_WORKSPACE = 'quartzmill_workspace_id = @workspaceId'
const OF_TEAMS = `team_id IN (SELECT id FROM teams WHERE ${OF_WORKSPACE})`
const OF_STANDUPS = `standup_run_id IN (SELECT id FROM standup_runs WHERE ${OF_TEAMS})`
const OF_BRAINSTORMS = `session_id IN (SELECT id FROM brainstorm_sessions WHERE ${OF_WORKSPACE})`

/** What belongs to a workspace, in the order in which it is deleted: rows that lead to others go after them. */
const OWNED_ROWS = [
  `standup_transcripts WHERE ${OF_STANDUPS}`,
  ...['standup_runs', 'team_briefs', 'team_assets', 'team_members'].map(
    table => `${table} WHERE ${OF_TEAMS}`,
  ),
  ...['brainstorm_resources', 'brainstorm_messages', 'brainstorm_ticket_drafts'].map(
    table => `${table} WHERE ${OF_BRAINSTORMS}`,
  ),
  ...[
    'teams',
    'brainstorm_sessions',
    'agent_messages',
    'agent_conversations',
    'agent_proposals',
    'risk_flags',
    'identity_links',
  ].map(table => `${table} WHERE ${OF_WORKSPACE}`),
  'sync_runs WHERE workspace_id = @workspaceId',
  'sync_freshness WHERE workspace_id = @workspaceId',
  'quartzmill_workspaces WHERE id = @workspaceId',
]

const FILES = `
  SELECT file_path FROM team_assets WHERE ${OF_TEAMS}
  UNION SELECT audio_file_path FROM standup_transcripts WHERE ${OF_STANDUPS} AND audio_file_path IS NOT NULL`

/** The recordings, pictures and clips that belong to the workspace alone, as their paths were stored. */
export function listWorkspaceFiles(database: Database, workspaceId: string): string[] {
  return database.prepare<[{ workspaceId: string }], string>(FILES).pluck().all({ workspaceId })
}

/**
 * Takes the workspace with all that belongs to it alone, and names the files that are left. At once: a setup sync in
 * between would take teams without a workspace for deleted ones, on the other computers too. What that sync knows itself
 * stays. The connections go before, each with what is mirrored under it.
 */
export function deleteWorkspaceFromDb(database: Database, workspaceId: string): string[] {
  return database.transaction(() => {
    const files = listWorkspaceFiles(database, workspaceId)
    for (const rows of OWNED_ROWS) database.prepare(`DELETE FROM ${rows}`).run({ workspaceId })
    const deletePreference = database.prepare('DELETE FROM user_preferences WHERE key = ?')
    for (const key of [`workspace:${workspaceId}`, notesKey(workspaceId), formerConnectionsKey(workspaceId)])
      deletePreference.run(key)
    return files
  })()
}
