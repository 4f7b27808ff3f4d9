import type { Database } from 'better-sqlite3'

const FAIL_RUNS = `
  UPDATE sync_runs SET status = 'failed', finished_at = ?,
                       error_message = 'QuartzMill was closed before this sync finished.'
  WHERE status = 'running'`

const FORGET_STATES = `
  UPDATE sync_freshness SET freshness = 'unknown' WHERE freshness IN ('syncing', 'checking')`

/** A half-made mirror passes for a whole one, but no later fetch brings anything into it. */
const FAIL_CLONES = `
  UPDATE gitlab_projects SET mirror_status = 'error', mirror_error = 'Git operation cancelled.'
  WHERE mirror_status = 'cloning'`

/**
 * Part of opening the database: no sync of this process runs yet. One that another copy of the application is in the
 * middle of records its own outcome at its end.
 */
export function closeInterruptedSyncs(database: Database): void {
  database.transaction(() => {
    database.prepare(FAIL_RUNS).run(new Date().toISOString())
    database.exec(FORGET_STATES)
    database.exec(FAIL_CLONES)
  })()
}
