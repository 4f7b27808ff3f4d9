import type { Database } from 'better-sqlite3'
import { addColumn } from './columns'

/** The columns that tables of earlier versions lack. The newest of them a new database gets here as well. */
const LATER_COLUMNS = {
  projects: ['selected INTEGER NOT NULL DEFAULT 0', 'deleted_at TEXT', 'project_type_key TEXT'],
  confluence_docs: ['body_md TEXT', 'version INTEGER', 'body_format INTEGER'],
  git_commits: [
    'lines_added INTEGER',
    'lines_deleted INTEGER',
    'lines_total INTEGER',
    'authored_at TEXT',
    'uncounted INTEGER NOT NULL DEFAULT 0',
    'squashes_branch INTEGER NOT NULL DEFAULT 0',
  ],
  gitlab_merge_requests: ['sha TEXT', 'squash_commit_sha TEXT'],
  tickets: ['deleted_at TEXT', 'former_sprints_json TEXT'],
  statuses: ['from_history INTEGER NOT NULL DEFAULT 0'],
  gitlab_projects: [
    'deleted_at TEXT',
    'last_activity_at TEXT',
    'repository_size_bytes INTEGER',
    'commits_since TEXT',
    'files_since TEXT',
  ],
  commit_ticket_links: ['suppressed INTEGER NOT NULL DEFAULT 0'],
}

export function addLaterColumns(database: Database): void {
  addColumns(database, LATER_COLUMNS)
}

export function addAgentMessageColumns(database: Database): void {
  addColumns(database, { agent_messages: ['tool_calls_json TEXT', 'conversation_id TEXT'] })
}

/** Adds when a workspace's risk flags were last looked for. */
export function addRadarColumn(database: Database): void {
  addColumns(database, { quartzmill_workspaces: ['radar_pass_at TEXT'] })
}

/**
 * Adds the ticket's text that a proposed description was made from, and when a proposal went out without word of its
 * arrival.
 */
export function addProposalColumns(database: Database): void {
  addColumns(database, { agent_proposals: ['made_from TEXT', 'sent_at TEXT'] })
}

export function addBrainstormColumns(database: Database): void {
  addColumns(database, {
    brainstorm_messages: ['tool_calls_json TEXT'],
    brainstorm_ticket_drafts: ['similar_json TEXT', 'sent_at TEXT'],
  })
}

function addColumns(database: Database, tables: Record<string, string[]>): void {
  for (const [table, definitions] of Object.entries(tables))
    for (const definition of definitions)
      addColumn(database, table, definition.slice(0, definition.indexOf(' ')), definition)
}
