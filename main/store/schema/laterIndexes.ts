/*
 * Adds indexes to tables that are created elsewhere, and drops the ones they replace. The unique
 * index on ticket keys stands apart in a function, because the rows already stored may not allow
 * it.
 */
import type { Database } from 'better-sqlite3'
import { MERGES_REQUEST } from '../gitlab/commitRecords'

/**
 * To be run after the columns it names are there: `lines_total`, `authored_at` and
 * `former_sprints_json`, for instance, aren't in the statements that create the tables. `IF NOT
 * EXISTS` looks at the name alone, so a changed definition, or a changed `MERGES_REQUEST`, needs a
 * new name or a drop. SQLite uses an index on an expression only where the query has the same
 * expression: `instr` gives 0 for `["a"]` and 5 for `["a","b"]`, which tells a merge from other
 * commits. A partial index likewise serves only queries whose conditions imply its own.
 */
export const LATER_INDEXES = `
  CREATE INDEX IF NOT EXISTS commit_ticket_links_ticket_idx ON commit_ticket_links (ticket_id, suppressed);
  CREATE INDEX IF NOT EXISTS commit_ticket_links_jira_key_idx ON commit_ticket_links (jira_key);
  CREATE INDEX IF NOT EXISTS git_commits_connection_committed_idx
    ON git_commits (connection_id, committed_at DESC);
  -- Earlier versions had two others in place of the next index.
  DROP INDEX IF EXISTS git_commits_figures_idx;
  DROP INDEX IF EXISTS git_commits_counted_idx;
  CREATE INDEX IF NOT EXISTS git_commits_lines_idx
    ON git_commits (connection_id, committed_at, project_id, author_name, author_email, author_user_id, lines_total,
                    lines_added, lines_deleted, instr(parent_shas_json, ','), squashes_branch, uncounted);
  CREATE INDEX IF NOT EXISTS git_commits_authored_idx ON git_commits (authored_at, project_id);
  CREATE INDEX IF NOT EXISTS git_commits_merges_idx ON git_commits (project_id) WHERE ${MERGES_REQUEST};
  CREATE INDEX IF NOT EXISTS git_commits_author_user_idx ON git_commits (author_user_id, committed_at);
  CREATE INDEX IF NOT EXISTS git_commits_author_idx
    ON git_commits (connection_id, author_name, author_email, project_id);
  CREATE INDEX IF NOT EXISTS ticket_status_events_ticket_idx ON ticket_status_events (ticket_id, created_at);
  CREATE INDEX IF NOT EXISTS commit_changed_paths_path_idx ON commit_changed_paths (path, commit_id);
  CREATE INDEX IF NOT EXISTS comments_connection_created_idx ON comments (connection_id, created_at);
  -- Earlier versions had another one in place of the next index.
  DROP INDEX IF EXISTS tickets_connection_updated_idx;
  CREATE INDEX IF NOT EXISTS tickets_listed_idx
    ON tickets (connection_id, updated_at, project_id, sprint_id) WHERE deleted_at IS NULL;
  CREATE INDEX IF NOT EXISTS tickets_connection_sprint_idx ON tickets (connection_id, sprint_id, updated_at);
  CREATE INDEX IF NOT EXISTS tickets_moved_on_idx ON tickets (connection_id, former_sprints_json)
    WHERE former_sprints_json IS NOT NULL;
  CREATE INDEX IF NOT EXISTS confluence_docs_connection_updated_idx
    ON confluence_docs (connection_id, updated_at);
  CREATE INDEX IF NOT EXISTS sync_runs_scope_idx
    ON sync_runs (workspace_id, provider_id, scope_type, scope_key, started_at DESC);
  CREATE INDEX IF NOT EXISTS sync_runs_running_idx ON sync_runs (id) WHERE status = 'running';
`

/** An earlier version could store two tickets under one key; such a file keeps working with a plain index. */
export function indexTicketKeys(database: Database): void {
  // Both forms share one name, so a database that has the plain index keeps it: later calls find
  // the name taken and do nothing, even once the duplicates are gone.
  const onKeys = 'INDEX IF NOT EXISTS tickets_connection_key_idx ON tickets (connection_id, key)'
  try {
    database.exec(`CREATE UNIQUE ${onKeys}`)
  } catch (error) {
    // Building the index fails with this code when two rows share a connection and a key, and
    // leaves nothing behind, so the name is still free for the plain one. Other errors, such as a
    // locked database, go to the caller.
    if ((error as { code?: string }).code !== 'SQLITE_CONSTRAINT_UNIQUE') throw error
    database.exec(`CREATE ${onKeys}`)
  }
}
