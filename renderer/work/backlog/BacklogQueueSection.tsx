/*
 * Draws one section of the queue: a header with its toggle, title and counts, and below it the
 * rows of its tickets. What is folded, selected or dragged comes from the owner, and clicks and
 * drags are only reported back. The same rowMoves serves the rows of all sections, so a drag that
 * begins in one section is known in the others too.
 */
import { ChevronDown } from 'lucide-react'
import { EmptyState } from '../../foundation/components/EmptyState'
import { LongList } from '../../foundation/components/LongList'
import { StatusMark } from '../../foundation/components/StatusMark'
import { BacklogIssueRow } from './BacklogIssueRow'
import type { BacklogSection } from './model/buildBacklogSections'
import type { RowMoves } from './useTicketReorder'

interface BacklogQueueSectionProps {
  section: BacklogSection
  collapsed: boolean
  onToggle: (sectionId: string) => void
  /**
   * Undefined equals no ticket's id, so then no row is marked as selected.
   */
  selectedTicketId: string | undefined
  onSelectTicket: (ticketId: string) => void
  rowMoves: RowMoves
}

/**
 * Ties each counter in stats to the category that StatusMark takes and to the words for screen
 * readers. The counter is spelled inProgress but the category in-progress, so one field can't
 * serve for both. Tickets of the category "other" have no entry, so the three numbers may add up
 * to less than the count at the end of the header.
 */
const STATS = [
  { stat: 'todo', category: 'todo', words: 'to do' },
  { stat: 'inProgress', category: 'in-progress', words: 'in progress' },
  { stat: 'done', category: 'done', words: 'done' },
] as const

export function BacklogQueueSection({
  section: { id, title, subtitle, state, tickets, stats },
  collapsed,
  onToggle,
  selectedTicketId,
  onSelectTicket,
  rowMoves,
}: BacklogQueueSectionProps) {
  // Rows get these ids as booleans, so a memoised row is redrawn only when its own answer changes.
  // With A-1 dragged over A-2, A-1 is "dragging" and A-2 is the target; with A-1 over itself, it
  // is only "dragging".
  const { draggedId, dropTargetId } = rowMoves
  // A folded section keeps its header and counts but draws neither rows nor "No issues". LongList
  // gets 30 rows to a part, and a row that crosses into another part becomes a new element, which
  // is why the row looks after its focus itself.
  return (
    <section className="backlog-section" aria-label={title}>
      <header className="backlog-section__head">
        <button
          type="button"
          className="backlog-section__toggle"
          aria-expanded={!collapsed}
          aria-label={`${collapsed ? 'Expand' : 'Collapse'} ${title}`}
          onClick={() => onToggle(id)}
        >
          <ChevronDown />
        </button>
        <h3 className="backlog-section__title">
          {state && (
            <span className="qm-pill" data-tone={state === 'active' ? 'info' : 'none'}>
              {state}
            </span>
          )}
          <span className="cut">{title}</span>
        </h3>
        {subtitle && <p className="backlog-section__subtitle cut">{subtitle}</p>}
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would name a form's fields */}
        <div className="backlog-section__stats" role="group" aria-label="Status counts">
          {STATS.map(({ stat, category, words }) => (
            <StatusMark key={stat} category={category}>
              {stats[stat].toLocaleString()}
              <span className="unseen"> {words}</span>
            </StatusMark>
          ))}
        </div>
        <span className="backlog-section__count">{tickets.length.toLocaleString()}</span>
      </header>
      {!collapsed && tickets.length === 0 && <EmptyState>No issues</EmptyState>}
      {!collapsed && (
        <LongList items={tickets} partLength={30} itemHeight={32} className="backlog-section__part">
          {ticket => (
            <BacklogIssueRow
              key={ticket.id}
              ticket={ticket}
              selected={ticket.id === selectedTicketId}
              dragging={ticket.id === draggedId}
              dropTarget={ticket.id === dropTargetId && ticket.id !== draggedId}
              onSelect={onSelectTicket}
              onDragStart={rowMoves.startDrag}
              onDragOver={rowMoves.dragOver}
              onDragLeave={rowMoves.dragLeave}
              onDragEnd={rowMoves.endDrag}
              onDrop={rowMoves.dropOnTicket}
              onKeyDown={rowMoves.moveByKey}
            />
          )}
        </LongList>
      )}
    </section>
  )
}
