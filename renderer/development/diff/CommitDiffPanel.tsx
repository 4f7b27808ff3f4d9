/*
 * Shows one commit with its facts, its linked tickets and merge requests, and its diff. The diff
 * viewer is a separate chunk, which a screen can fetch early through prepareCommitDiffs, so that
 * lazy rendering finds the module already loaded. Below the head stands one of three things: a
 * loading line, a failure banner or the viewer.
 */
import './commitDiffPanel.css'
import { ExternalLink, Sparkles } from 'lucide-react'
import { lazy, Suspense } from 'react'
import type { CommitDiffFile, GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { MergeRequest } from '../../../shared/gitlab/mergeRequests'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { formatDateTime } from '../../model/formatDateTime'
import { RepoPath } from '../RepoPath'

/** Loaded only when it is needed: with its highlighter, the viewer is as large as the rest of the page. */
const loadViewer = async () => ({ default: (await import('./CommitDiffViewer')).CommitDiffViewer })
/**
 * React's lazy() expects a module with a default export, so loadViewer wraps the named one in that
 * shape.
 */
const CommitDiffViewer = lazy(loadViewer)

/** Loads the viewer in advance, on screens where a commit is about to be chosen. */
export function prepareCommitDiffs(): void {
  // Nobody awaits this promise, so a rejection is swallowed here instead of surfacing as an
  // unhandled one. Rendering the panel calls loadViewer for itself and doesn't depend on this
  // call.
  void loadViewer().catch(() => {})
}

export interface CommitDiffPanelProps {
  commit: GitCommit
  /**
   * While this is 'loading', neither files nor diffFailure is looked at. Once it is 'idle', a
   * failure takes precedence over the files.
   */
  diffState: 'loading' | 'idle'
  /**
   * Handed to the viewer as it is. The viewer parses the list again whenever its identity changes,
   * so a list built anew on each render would be parsed each time.
   */
  files: readonly CommitDiffFile[]
  /** Why there is no diff. */
  diffFailure?: string
  /**
   * Both lists of links default to empty, so the panel can be drawn before they are known.
   */
  linkedTickets?: readonly Ticket[]
  linkedMergeRequests?: readonly MergeRequest[]
  repoLabel?: string
  themeId: string
  /**
   * Without this callback the "Ask AI" button isn't drawn.
   */
  onAskAgent?: (commit: GitCommit) => void
  /**
   * The ticket chips are drawn with or without this callback.
   */
  onOpenTicket?: (ticketId: string) => void
}

/**
 * Used for both waits, the one for the diff and the one for the viewer's code, so passing from one
 * to the other doesn't change what the reader sees.
 */
const loading = (
  <p className="qm-empty qm-empty--line" role="status">
    Loading diff…
  </p>
)

/** One commit: what it is, what it belongs to, and what it changed. */
export function CommitDiffPanel({
  commit,
  diffState,
  files,
  diffFailure,
  linkedTickets = [],
  linkedMergeRequests = [],
  repoLabel,
  themeId,
  onAskAgent,
  onOpenTicket,
}: CommitDiffPanelProps) {
  return (
    <article className="commit-diff">
      <header className="commit-diff__head">
        <div className="commit-diff__facts">
          <p className="commit-diff__label">
            Changes · <span className="key selectable">{commit.shortSha}</span>
          </p>
          {repoLabel && <RepoPath path={repoLabel} />}
          <span className="cut">{commit.authorName}</span>
          <time dateTime={commit.committedAt}>{formatDateTime(commit.committedAt)}</time>
        </div>
        <h3 className="commit-diff__title selectable">{commit.title}</h3>
        {/* The links are looked up meanwhile: their line is there before them, so that the diff stays in place. */}
        <div className="commit-diff__links">
          {linkedTickets.map(({ id, key, title }) => (
            <button
              key={id}
              type="button"
              className="qm-chip key"
              data-tooltip={title}
              onClick={() => onOpenTicket?.(id)}
            >
              {key}
            </button>
          ))}
          {linkedMergeRequests.map(({ id, iid, state, title, webUrl }) => (
            <a
              key={id}
              className="qm-chip"
              data-tooltip={title}
              href={webUrl}
              target="_blank"
              rel="noreferrer"
            >
              !{iid} · {state}
            </a>
          ))}
          <span className="push" />
          {onAskAgent && (
            <Button
              small
              look="ghost"
              icon={Sparkles}
              tooltip="Ask AI about this commit"
              onClick={() => onAskAgent(commit)}
            >
              Ask AI
            </Button>
          )}
          <a
            className="qm-btn qm-btn--small qm-btn--ghost"
            href={commit.webUrl}
            target="_blank"
            rel="noreferrer"
          >
            <ExternalLink />
            Open in GitLab
          </a>
        </div>
      </header>
      {diffState === 'loading' ? (
        loading
      ) : diffFailure ? (
        <Banner tone="bad">{diffFailure}</Banner>
      ) : (
        <Suspense fallback={loading}>
          <CommitDiffViewer files={files} themeId={themeId} />
        </Suspense>
      )}
    </article>
  )
}
