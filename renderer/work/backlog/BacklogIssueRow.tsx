/*
 * Draws one ticket as a button that can be picked, dragged, dropped on and moved by key. The row
 * decides nothing about the order: it hands its events up, with its ticket's id wherever the owner
 * must know which row is meant. Its one behaviour of its own is an effect that looks after focus
 * and scrolling while the row is the one being moved.
 */
import { type DragEvent, type KeyboardEvent, memo, useLayoutEffect, useRef } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { StatusMark } from '../../foundation/components/StatusMark'
import { joinClassNames } from '../../foundation/joinClassNames'
import { isFocusLost } from '../../foundation/layers/isFocusLost'

interface BacklogIssueRowProps {
  ticket: Ticket
  selected: boolean
  dragging: boolean
  dropTarget: boolean
  onSelect: (ticketId: string) => void
  onDragStart: (event: DragEvent, ticketId: string) => void
  onDragOver: (event: DragEvent, ticketId: string) => void
  onDragLeave: (event: DragEvent, ticketId: string) => void
  onDragEnd: () => void
  onDrop: (event: DragEvent, ticketId: string) => void
  onKeyDown: (event: KeyboardEvent, ticketId: string) => void
}

/**
 * memo skips a redraw as long as every prop is identical to the last one. That is why the
 * callbacks take the id as an argument: all rows can share one function, and a drag redraws only
 * the rows whose flags change, provided the owner keeps the callbacks stable.
 */
export const BacklogIssueRow = memo(function BacklogIssueRow({
  ticket: { id, key, title, assignee, status },
  selected,
  dragging,
  dropTarget,
  onSelect,
  onDragStart,
  onDragOver,
  onDragLeave,
  onDragEnd,
  onDrop,
  onKeyDown,
}: BacklogIssueRowProps) {
  const row = useRef<HTMLButtonElement>(null)
  // A row that moves into another part of a long list is drawn anew. It takes the keyboard along, and stays in sight.
  useLayoutEffect(() => {
    // Kept in a constant so that the cleanup speaks of the element this effect ran for, whatever
    // the ref holds by then.
    const element = row.current
    if (!dragging) return
    // Focus is taken only when it is lost, so a field that has the keyboard during a drag keeps
    // it.
    if (isFocusLost()) element?.focus()
    // Runs when the move ends or the row is taken out of the page. A row without focus is left
    // where it is, and "nearest" scrolls no further than needed.
    return () => {
      if (document.activeElement === element) element?.scrollIntoView({ block: 'nearest' })
    }
  }, [dragging])
  return (
    <button
      ref={row}
      type="button"
      className={joinClassNames(
        'qm-row ticket-row backlog-row',
        selected && 'qm-row--selected',
        dragging && 'backlog-row--dragging',
        dropTarget && 'backlog-row--target',
      )}
      aria-current={selected || undefined}
      aria-keyshortcuts="Alt+ArrowUp Alt+ArrowDown"
      draggable
      onClick={() => onSelect(id)}
      onDragStart={event => onDragStart(event, id)}
      onDragEnter={event => onDragOver(event, id)}
      onDragOver={event => onDragOver(event, id)}
      onDragLeave={event => onDragLeave(event, id)}
      onDragEnd={onDragEnd}
      onDrop={event => onDrop(event, id)}
      onKeyDown={event => onKeyDown(event, id)}
    >
      <span className="key">{key}</span>
      <span className="backlog-row__title cut">{title}</span>
      <span className="backlog-row__assignee cut">{assignee?.displayName ?? 'Unassigned'}</span>
      <StatusMark category={status.category} className="backlog-row__status">
        <span className="cut">{status.name}</span>
      </StatusMark>
    </button>
  )
})
