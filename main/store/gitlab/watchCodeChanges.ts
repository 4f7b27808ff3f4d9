import type { Database } from 'better-sqlite3'

/** The tables that tell who changed what, and for which ticket. */
const WATCHED_TABLES = [
  'git_commits',
  'commit_changed_paths',
  'gitlab_merge_requests',
  'commit_ticket_links',
  'mr_ticket_links',
]

/**
 * Notes that code has changed, whatever writes it, for as long as the file is open. The upserts leave rows alone that
 * would stay the same, so each write is a change.
 */
export function watchCodeChanges(database: Database): void {
  database.exec(`
    CREATE TEMP TABLE code_changes (has_changed INTEGER NOT NULL);
    INSERT INTO code_changes VALUES (0);`)
  for (const table of WATCHED_TABLES)
    for (const write of ['INSERT', 'UPDATE', 'DELETE'])
      database.exec(`
        CREATE TEMP TRIGGER ${table}_${write} AFTER ${write} ON ${table} BEGIN
          UPDATE code_changes SET has_changed = 1 WHERE has_changed = 0;
        END`)
}
