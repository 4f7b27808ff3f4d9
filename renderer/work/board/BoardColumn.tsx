/*
 * Draws one board column with its name, ticket count and cards, and serves as the drop zone for
 * dragged cards. The drag state comes from outside through the drag prop, which tells which card
 * is on the move and which column is marked as target. A drop is handed on with the column's
 * status ids; the column itself moves no ticket.
 */
import type { DragEvent } from 'react'
import { EmptyState } from '../../foundation/components/EmptyState'
import { LongList } from '../../foundation/components/LongList'
import { joinClassNames } from '../../foundation/joinClassNames'
import type { TicketDrag } from '../../model/useTicketDrag'
import { BoardCard } from './BoardCard'
import type { BoardColumnView } from './model/columns'

interface BoardColumnProps {
  column: BoardColumnView
  selectedTicketId: string | undefined
  onSelectTicket: (ticketId: string) => void
  drag: TicketDrag
  dropOnColumn: (event: DragEvent, statusIds: string[]) => void
}

export function BoardColumn({
  column: { id, label, statusIds, tickets },
  selectedTicketId,
  onSelectTicket,
  drag,
  dropOnColumn,
}: BoardColumnProps) {
  // A column that stands for a category of statuses has none that a dropped ticket could get, so it takes no cards.
  const hasStatuses = statusIds.length > 0
  // Browsers refuse a drop unless the dragenter or dragover event is cancelled, so both events get
  // this handler. Without statuses it stays undefined, nothing is cancelled here, and the browser
  // does not offer the column as a target.
  const dragOver = hasStatuses ? (event: DragEvent) => drag.dragOver(event, id) : undefined
  return (
    <section
      className={joinClassNames('board-column', id === drag.dropTargetId && 'board-column--drop')}
      aria-label={label}
      onDragEnter={dragOver}
      onDragOver={dragOver}
      onDragLeave={event => drag.dragLeave(event, id)}
      onDrop={event => dropOnColumn(event, statusIds)}
    >
      <header className="board-column__head">
        <h3 className="cut">{label}</h3>
        <span className="muted">{tickets.length.toLocaleString()}</span>
      </header>
      <div className="board-column__cards qm-scroll">
        {tickets.length === 0 && <EmptyState>No tasks</EmptyState>}
        <LongList items={tickets} partLength={12} itemHeight={104} className="board-column__part">
          {ticket => (
            <BoardCard
              key={ticket.id}
              ticket={ticket}
              selected={ticket.id === selectedTicketId}
              dragged={ticket.id === drag.draggedId}
              draggable={hasStatuses}
              onSelect={onSelectTicket}
              onDragStart={drag.startDrag}
              onDragEnd={drag.endDrag}
            />
          )}
        </LongList>
      </div>
    </section>
  )
}
