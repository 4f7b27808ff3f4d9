/*
 * Lists a ticket's commits, and supplies the single commit line that the search results use too.
 */
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'

interface LinkedCommitsProps {
  /** Newest first. */
  commits: readonly GitCommit[]
  /**
   * Without it the rows are plain paragraphs, so nothing offers a press that would do nothing.
   */
  onOpenCommit?: (commit: GitCommit) => void
}

export function LinkedCommits({ commits, onOpenCommit }: LinkedCommitsProps) {
  return (
    <ul className="linked-commits">
      {commits.map(commit => (
        <li key={commit.id}>
          {onOpenCommit ? (
            <button
              type="button"
              className="qm-row linked-commit"
              data-tooltip="Open this commit in the diff inspector"
              onClick={() => onOpenCommit(commit)}
            >
              <CommitLine commit={commit} />
            </button>
          ) : (
            <p className="qm-row linked-commit">
              <CommitLine commit={commit} />
            </p>
          )}
        </li>
      ))}
    </ul>
  )
}

/**
 * Stands inside a button or a paragraph, so it holds nothing but spans. The spaces between them
 * keep the button's name readable: `new Change new — Ines`.
 */
export function CommitLine({ commit: { shortSha, title, authorName } }: { commit: GitCommit }) {
  return (
    <>
      <span className="key">{shortSha}</span> <span className="linked-commit__title cut">{title}</span>
      <span className="linked-commit__author cut"> — {authorName}</span>
    </>
  )
}
