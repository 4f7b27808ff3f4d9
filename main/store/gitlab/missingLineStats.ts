import { statement } from '../database'

const WITHOUT_STATS = `
  SELECT sha FROM git_commits
  WHERE connection_id = ? AND project_id = ? AND committed_at >= ? AND uncounted = 0
        AND coalesce(lines_total, lines_added, lines_deleted) IS NULL
  ORDER BY committed_at DESC`

/** The commits of a project whose changed lines nobody has counted yet, the newest first. */
export function listCommitsWithoutLineStats(
  connectionId: string,
  projectId: string,
  since: string,
): string[] {
  return statement<string>(WITHOUT_STATS).pluck().all(connectionId, projectId, since)
}
