/*
 * Draws comments as an ordered list in the order given, each with its author's avatar and name,
 * its time and its text. It doesn't sort, so the caller decides the order.
 */
import './commentList.css'
import type { Comment } from '../../shared/jira/jiraTickets'
import { Avatar } from '../foundation/components/Avatar'
import { WrittenText } from '../foundation/text/WrittenText'

interface CommentListProps {
  comments: readonly Comment[]
  /**
   * Makes only the visible time. The dateTime attribute keeps the value as it came.
   */
  formatTime: (time: string) => string
}

export function CommentList({ comments, formatTime }: CommentListProps) {
  return (
    <ol className="comment-list">
      {comments.map(({ id, author, createdAt, body }) => (
        <li key={id}>
          <Avatar name={author.displayName} url={author.avatarUrl} />
          <p className="comment-list__head">
            <strong className="cut">{author.displayName}</strong>
            <time className="muted small" dateTime={createdAt}>
              {formatTime(createdAt)}
            </time>
          </p>
          <WrittenText content={body.body} />
        </li>
      ))}
    </ol>
  )
}
