import type { GitCommit } from '../../../../shared/gitlab/gitlabCommits'
import type { GitCommitRecord } from '../../../store/gitlab/commitRecords'
import { sumDefined } from '../statistics'

/** How the model sees commits. */
export function summarizeCommit(commit: GitCommit) {
  const { shortSha, title, authorName, committedAt, webUrl, linesAdded, linesDeleted } = commit
  return { sha: shortSha, title, author: authorName, committedAt, url: webUrl, linesAdded, linesDeleted }
}

/** Leaves out merges and squashed branches: both count all lines of their branch again. */
export function sumChangedLines(commits: readonly GitCommitRecord[]) {
  const own = commits.filter(
    ({ parentShas = [], squashesBranch }) => parentShas.length < 2 && !squashesBranch,
  )
  return {
    linesAdded: sumDefined(own.map(commit => commit.linesAdded)),
    linesDeleted: sumDefined(own.map(commit => commit.linesDeleted)),
  }
}
