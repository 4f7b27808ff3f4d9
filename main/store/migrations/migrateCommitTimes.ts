import type { Database } from 'better-sqlite3'
import { migrateOnce } from './markers'

/** Earlier versions kept the time of a commit as GitLab gives it, with the committer's offset. */
export function migrateCommitTimes(database: Database): void {
  migrateOnce(database, 'commit_times_v1', () => {
    database.exec(`
      UPDATE git_commits SET committed_at = coalesce(strftime('%Y-%m-%dT%H:%M:%fZ', committed_at), committed_at)
      WHERE committed_at NOT LIKE '%Z'`)
  })
}
