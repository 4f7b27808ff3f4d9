import type { GitCommit } from '../../../../shared/gitlabCommits'

/** How the model sees commits. */
export function summarizeCommit(commit: GitCommit) {
  const { shortSha, title, authorName, committedAt, webUrl, linesAdded, linesDeleted } = commit
  return { sha: shortSha, title, author: authorName, committedAt, url: webUrl, linesAdded, linesDeleted }
}
