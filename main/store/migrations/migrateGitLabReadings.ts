import type { Database } from 'better-sqlite3'
import { syncScopes } from '../sync/syncScopes'
import { migrateOnce } from './markers'

/**
 * The fifth commit from the beginning counts: a few with a wrong clock would make a project seem read further back than
 * it is.
 */
const GO_ON_FROM_OLDEST_COMMIT = `
  UPDATE gitlab_projects SET commits_since = (
    SELECT max(committed_at) FROM (
      SELECT committed_at FROM git_commits WHERE project_id = gitlab_projects.id ORDER BY committed_at LIMIT 5))
  WHERE commits_since = ''`

/**
 * Earlier versions took a project that was closed to the account for one that was read to its beginning, and didn't ask
 * which merge requests were squashed. The next sync reads what is missing.
 */
export function migrateGitLabReadings(database: Database): void {
  migrateOnce(database, 'gitlab_readings_v1', () => {
    database.exec(GO_ON_FROM_OLDEST_COMMIT)
    const forget = database.prepare(`DELETE FROM sync_metadata WHERE scope LIKE ? || '%'`)
    for (const scope of [syncScopes.mergeRequests, syncScopes.reading]) forget.run(scope)
  })
}
