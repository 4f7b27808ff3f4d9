/*
 * Draws one commit as a button that chooses it, with a link to GitLab beside it. It holds no
 * state: whether it is chosen and whether it names a repository is decided by the list.
 */
import { ExternalLink, GitCommitHorizontal } from 'lucide-react'
import { memo } from 'react'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { joinClassNames } from '../../foundation/joinClassNames'
import { formatDateTime } from '../../model/formatDateTime'
import { RepoPath } from '../RepoPath'

interface CommitRowProps {
  commit: GitCommit
  repoPath?: string
  chosen: boolean
  jiraConnected: boolean
  onChoose: (commit: GitCommit) => void
}

/**
 * Memoised because a choice changes the chosen flag of two rows at most. This works as long as the
 * commit objects and onChoose stay the same between drawings.
 */
export const CommitRow = memo(function CommitRow({
  commit,
  repoPath,
  chosen,
  jiraConnected,
  onChoose,
}: CommitRowProps) {
  const { title, message, shortSha, authorName, committedAt, webUrl } = commit
  const firstLine = message.split('\n', 1)[0]
  // With Jira connected, the first line of the message is shown where it adds something to the
  // title. A title 'Fix login' with the message 'Fix login\n\nDetails' gives false and no note,
  // and so does an empty message. Without Jira the hint takes the place of the note in each row.
  const note = jiraConnected
    ? firstLine !== title && firstLine
    : 'Connect Jira to link commits to tickets automatically.'
  // Button and link both have tabIndex -1, since the list around them manages the single tab stop.
  return (
    <div className="commit-row">
      <button
        type="button"
        tabIndex={-1}
        className={joinClassNames('qm-row commit-row__commit', chosen && 'qm-row--selected')}
        aria-current={chosen || undefined}
        onClick={() => onChoose(commit)}
      >
        <GitCommitHorizontal />
        <strong className="cut">{title}</strong>
        {note && <span className="commit-row__note cut">{note}</span>}
        <span className="commit-row__facts">
          <span className="key">{shortSha}</span>
          <span className="commit-row__author cut">{authorName}</span>
          {repoPath && <RepoPath className="commit-row__repo" path={repoPath} />}
          <time className="number" dateTime={committedAt}>
            {formatDateTime(committedAt)}
          </time>
        </span>
      </button>
      {/* Beside the row's button, not in it: a control can't hold another. */}
      <a
        className="qm-btn qm-btn--small qm-btn--ghost qm-btn--icon commit-row__link"
        tabIndex={-1}
        href={webUrl}
        target="_blank"
        rel="noreferrer"
        aria-label="Open in GitLab"
        data-tooltip="Open in GitLab"
      >
        <ExternalLink />
      </a>
    </div>
  )
})
