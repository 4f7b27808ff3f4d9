/*
 * Draws one ticket as a button that can be clicked to select it and dragged to move it. It holds
 * no state: the parent says whether the card is selected, dragged or draggable, and the card
 * reports clicks and drag starts with the ticket's id. That lets a parent hand the same callbacks
 * to all its cards.
 */
import { MessageSquare } from 'lucide-react'
import { type DragEvent, memo } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Avatar } from '../../foundation/components/Avatar'
import { PriorityMark } from '../../foundation/components/PriorityMark'
import { joinClassNames } from '../../foundation/joinClassNames'
import { boardPriorityLabel } from '../../model/priorities'

interface BoardCardProps {
  ticket: Ticket
  selected: boolean
  dragged: boolean
  draggable: boolean
  onSelect: (ticketId: string) => void
  onDragStart: (event: DragEvent, ticketId: string) => void
  onDragEnd: () => void
}

/**
 * Memoised, so a card is drawn again only when one of its props changes by identity. A parent that
 * creates callbacks anew on its renders would undo this.
 */
export const BoardCard = memo(function BoardCard({
  ticket: { id, key, title, priority, assignee, commentCount },
  selected,
  dragged,
  draggable,
  onSelect,
  onDragStart,
  onDragEnd,
}: BoardCardProps) {
  // Built even when the count is undefined, but shown only when there is one. A count of 0 still
  // shows.
  const comments = `${commentCount} comments`
  return (
    <button
      type="button"
      className={joinClassNames(
        'board-card qm-card qm-card--interactive',
        selected && 'qm-card--selected',
        dragged && 'board-card--dragged',
      )}
      aria-current={selected || undefined}
      draggable={draggable}
      onClick={() => onSelect(id)}
      onDragStart={event => onDragStart(event, id)}
      onDragEnd={onDragEnd}
    >
      <span className="board-card__head">
        <span className="key">{key}</span>
        <PriorityMark priority={priority}>{boardPriorityLabel(priority)}</PriorityMark>
      </span>
      <span className="board-card__title">{title}</span>
      <span className="board-card__foot">
        <Avatar name={assignee?.displayName} url={assignee?.avatarUrl} />
        <span className="cut">{assignee?.displayName ?? 'Unassigned'}</span>
        {commentCount !== undefined && (
          <span className="board-card__comments" role="img" aria-label={comments} data-tooltip={comments}>
            <MessageSquare size={13} />
            {commentCount}
          </span>
        )}
      </span>
    </button>
  )
})
