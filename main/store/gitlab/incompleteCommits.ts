/*
 * Counts and lists the commits of a connection that lack a known author and a proper text. Both
 * share one SQL condition, but the list also passes its rows through `isIncompleteGitCommit`.
 */
import { statement } from '../database'
import {
  type CommitRow,
  type GitCommitRecord,
  isIncompleteGitCommit,
  rowToGitCommit,
  SELECT_COMMITS,
  UNKNOWN_AUTHOR,
} from './commitRecords'

/**
 * An unknown author is required in each case. A title equal to its message counts only up to 12
 * characters, so 'Fix' for both qualifies.
 */
const INCOMPLETE_COMMITS_SQL = `
  WHERE connection_id = ? AND author_name = '${UNKNOWN_AUTHOR}' AND (
    title IN (sha, short_sha) OR message IN (sha, short_sha) OR (title = message AND length(title) <= 12)
    OR '' IN (trim(title), trim(message), trim(sha), trim(short_sha)))`

export function countIncompleteGitCommitsFromDb(connectionId: string): number {
  const count = statement<number>(`SELECT count(*) FROM git_commits ${INCOMPLETE_COMMITS_SQL}`).pluck()
  return count.get(connectionId)!
}

/** Newest first. */
export function listIncompleteGitCommitsFromDb(connectionId: string): GitCommitRecord[] {
  return statement<CommitRow>(`${SELECT_COMMITS} ${INCOMPLETE_COMMITS_SQL} ORDER BY committed_at DESC`)
    .all(connectionId)
    .map(rowToGitCommit)
    .filter(isIncompleteGitCommit)
}
