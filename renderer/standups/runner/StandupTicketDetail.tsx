/*
 * Shows one ticket in full: key and link, a table of fields, labels, description and comments. All
 * of it comes from the props, and nothing is loaded here, so the caller has to supply the comments
 * and say through `ticketCommentState` how their loading stands.
 */
import { ExternalLink } from 'lucide-react'
import type { Comment, Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Spinner } from '../../foundation/components/Spinner'
import { StatusMark } from '../../foundation/components/StatusMark'
import { WrittenText } from '../../foundation/text/WrittenText'
import { CommentList } from '../../model/CommentList'
import { formatDateTime } from '../../model/formatDateTime'

interface StandupTicketDetailProps {
  ticket: Ticket
  comments: readonly Comment[]
  /**
   * Doesn't decide whether comments are shown: those at hand stay visible during loading and
   * beside the error banner. With no comments, 'idle' gives the "No comments loaded" line,
   * 'loading' only the spinner and 'error' only the banner.
   */
  ticketCommentState: 'idle' | 'loading' | 'error'
}

export function StandupTicketDetail({ ticket, comments, ticketCommentState }: StandupTicketDetailProps) {
  // A description of nothing but whitespace counts as missing. Each label serves as its own React
  // key, so the labels of a ticket have to differ from each other.
  const { key, source, status, assignee, reporter, updatedAt, labels, description } = ticket
  // The names are both the visible terms and the React keys, and the rows appear in the order
  // written here. A missing assignee or reporter gets a word instead of an empty cell.
  const fields = {
    Status: <StatusMark category={status.category}>{status.name}</StatusMark>,
    Assignee: assignee?.displayName ?? 'Unassigned',
    Reporter: reporter?.displayName ?? 'None',
    Updated: formatDateTime(updatedAt),
  }
  return (
    <div className="standup-ticket-detail qm-scroll">
      <p className="standup-ticket-detail__key">
        <span className="key selectable">{key}</span>
        <a
          className="qm-btn qm-btn--small qm-btn--ghost push"
          href={source.url}
          target="_blank"
          rel="noreferrer"
        >
          <ExternalLink />
          Open in Jira
        </a>
      </p>
      <dl className="standup-ticket-detail__fields">
        {Object.entries(fields).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd className="cut">{value}</dd>
          </div>
        ))}
      </dl>
      {labels.length > 0 && (
        <p className="standup-ticket-detail__labels">
          {labels.map(label => (
            <span key={label} className="qm-chip">
              {label}
            </span>
          ))}
        </p>
      )}
      <section>
        <h3>Description</h3>
        {description.body.trim() ? (
          <WrittenText content={description.body} />
        ) : (
          <p className="muted">No description.</p>
        )}
      </section>
      <section>
        <h3>
          Comments <span className="muted">{comments.length}</span>
          {ticketCommentState === 'loading' && <Spinner />}
        </h3>
        {ticketCommentState === 'error' && (
          <Banner tone="bad" boxed>
            Unable to load Jira comments.
          </Banner>
        )}
        {comments.length > 0 ? (
          <CommentList comments={comments} formatTime={formatDateTime} />
        ) : (
          ticketCommentState === 'idle' && <p className="muted">No comments loaded for this ticket.</p>
        )}
      </section>
    </div>
  )
}
