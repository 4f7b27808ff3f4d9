/*
 * Shows one ticket or commit in a dialog that can open before everything about it is loaded. The
 * title comes from `detail` at once, the comments or the diff from `loaded` later. A ticket is
 * drawn by a fixed component, a commit by whatever the caller passes as `renderCommit`.
 */
import './standupDetail.css'
import type { ReactNode } from 'react'
import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'
import type { TeamCommitActivity } from '../../../shared/insights/teamActivity'
import { Dialog } from '../../foundation/components/Dialog'
import { StandupTicketDetail } from './StandupTicketDetail'
import type { LoadedDetail, StandupDetail } from './useStandupDetail'

/** A commit that was opened, with its diff as far as it is loaded. */
export interface OpenCommit {
  commit: TeamCommitActivity
  diffState: 'idle' | 'loading'
  files: readonly CommitDiffFile[]
  /**
   * Comes with the state 'idle', since a failure is only known once `loaded` is there.
   */
  diffFailure?: string
}

interface StandupDetailDialogProps {
  detail: StandupDetail
  /** Undefined while it loads. */
  loaded?: LoadedDetail
  renderCommit: (open: OpenCommit) => ReactNode
  onClose: () => void
}

export function StandupDetailDialog({ detail, loaded, renderCommit, onClose }: StandupDetailDialogProps) {
  // Both lists are empty while loading and after a result without entries, so the state passed
  // along has to tell these apart.
  const { comments = [], files = [], failure } = loaded ?? {}
  // TypeScript narrows `detail` through this constant, which works only as long as `detail` isn't
  // reassigned.
  const isTicket = detail.kind === 'ticket'
  return (
    <Dialog
      label={isTicket ? 'Ticket' : 'Commit'}
      title={isTicket ? detail.ticket.title : detail.commit.title}
      ariaLabel={isTicket ? 'Standup ticket detail' : 'Standup commit detail'}
      className={isTicket ? 'standup-detail' : 'standup-detail standup-detail--commit'}
      closeLabel="Close detail"
      onClose={onClose}
    >
      {isTicket ? (
        <StandupTicketDetail
          ticket={detail.ticket}
          comments={comments}
          ticketCommentState={!loaded ? 'loading' : failure ? 'error' : 'idle'}
        />
      ) : (
        renderCommit({
          commit: detail.commit,
          diffState: loaded ? 'idle' : 'loading',
          files,
          diffFailure: failure,
        })
      )}
    </Dialog>
  )
}
