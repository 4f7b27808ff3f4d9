/*
 * Shows the comments of a ticket under a heading with a count and a refresh button, and below them
 * a composer for a new one. It holds no state: list, loading state and message come in as props,
 * and refreshing and adding go back out through callbacks. The message stands above the list
 * inside News, so comments that are already there stay visible while a refresh runs or after it
 * has failed.
 */
import { RefreshCw } from 'lucide-react'
import type { Comment, Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { News } from '../../foundation/components/News'
import { CommentList } from '../../model/CommentList'
import { formatDate } from '../../model/formatDate'
import { CommentComposer } from './CommentComposer'

interface TicketCommentsProps {
  ticket: Ticket
  comments: Comment[]
  /**
   * Only 'error' turns commentMessage into a boxed banner; in the other states the same message is
   * a muted line. 'loading' also makes the refresh button busy.
   */
  commentState: 'idle' | 'loading' | 'error'
  commentMessage?: string
  customersRead?: boolean
  onRefreshComments: () => void
  onAddComment: (body: string) => Promise<unknown>
}

export function TicketComments({
  ticket,
  comments,
  commentState,
  commentMessage,
  customersRead,
  onRefreshComments,
  onAddComment,
}: TicketCommentsProps) {
  // Taken from the ticket's own count, since an empty list may just not be loaded. With a count of
  // 5 and an empty list the pill stays hidden instead of claiming 0.
  const areNone = ticket.commentCount === 0
  const invitation = 'Refresh comments to load the latest Jira discussion.'
  // Used only while the list is empty. A count of 0 wins over 'loading', so such a ticket keeps
  // "No comments yet" during a refresh.
  const emptyText = areNone
    ? `No comments yet. ${invitation}`
    : commentState === 'loading'
      ? 'Loading comments…'
      : invitation
  return (
    <section className="task-section">
      <header className="panel__head">
        <Heading line level={3} title="Comments" />
        {(areNone || comments.length > 0) && (
          <span className="qm-pill ticket-comments__count">{comments.length}</span>
        )}
        <IconButton
          small
          icon={RefreshCw}
          label="Refresh comments"
          className="push"
          busy={commentState === 'loading'}
          onClick={onRefreshComments}
        />
      </header>
      <div className="task-section__body ticket-comments">
        <News>
          {commentMessage &&
            (commentState === 'error' ? (
              <Banner tone="bad" boxed>
                {commentMessage}
              </Banner>
            ) : (
              <p className="muted small">{commentMessage}</p>
            ))}
        </News>
        {comments.length === 0 ? (
          <p className="muted">{emptyText}</p>
        ) : (
          <CommentList comments={comments} formatTime={formatDate} />
        )}
        <CommentComposer ticket={ticket} customersRead={customersRead} onAddComment={onAddComment} />
      </div>
    </section>
  )
}
