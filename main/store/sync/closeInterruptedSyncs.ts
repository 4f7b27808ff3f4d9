import type { Database } from 'better-sqlite3'

const FAIL_RUNS = `
  UPDATE sync_runs SET status = 'failed', finished_at = ?,
                       error_message = 'QuartzMill was closed before this sync finished.'
  WHERE status = 'running'`

const FORGET_STATES = `
  UPDATE sync_freshness SET freshness = 'unknown' WHERE freshness IN ('syncing', 'checking')`

/** A clone that was broken off passes for a whole mirror, but no later fetch brings what is missing. */
const FAIL_CLONES = `
  UPDATE gitlab_projects SET mirror_status = 'error', mirror_error = 'Git operation cancelled.'
  WHERE mirror_status = 'cloning'`

/**
 * Runs while the database is opened, when no sync of this process can be under way. Another copy of the application may
 * be in the middle of one: it records the outcome at the end.
 */
export function closeInterruptedSyncs(database: Database): void {
  database.transaction(() => {
    database.prepare(FAIL_RUNS).run(new Date().toISOString())
    database.exec(FORGET_STATES)
    database.exec(FAIL_CLONES)
  })()
}
