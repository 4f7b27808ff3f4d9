/*
 * Lists the tickets of a sprint in one section per board status, each with its count. The row
 * component comes from the caller, and a click on a row passes the ticket's id back up.
 */
import { EmptyState } from '../../foundation/components/EmptyState'
import { StatusMark } from '../../foundation/components/StatusMark'
import { fallbackBoardStatuses, groupTicketsByStatus } from '../../model/statusGroups'
import type { SprintViewProps } from './SprintView'

/**
 * Picked from the view's props, so that SprintView can spread its own props into this component.
 */
type SprintTicketsProps = Pick<
  SprintViewProps,
  'tickets' | 'TicketRow' | 'selectedTicketId' | 'onSelectTicket'
>

export function SprintTickets({ tickets, TicketRow, selectedTicketId, onSelectTicket }: SprintTicketsProps) {
  // Returns before the grouping, so an empty sprint gets one message rather than "No tasks" under
  // each status.
  if (tickets.length === 0)
    return (
      <EmptyState className="sprint-view__empty">
        No tasks are linked to this sprint yet. Run Jira sync to fetch sprint issues.
      </EmptyState>
    )
  // The sections follow fallbackBoardStatuses, so a status without tickets keeps its place; groups
  // needs a list for each of those ids.
  const groups = groupTicketsByStatus(tickets)
  return (
    <div className="sprint-tickets qm-scroll">
      {fallbackBoardStatuses.map(({ id, label }) => (
        <section key={id} className="sprint-tickets__group" aria-label={label}>
          <header className="panel__head">
            <StatusMark category={id}>
              <h3>{label}</h3>
            </StatusMark>
            <span className="muted">{groups[id].length}</span>
          </header>
          {groups[id].length === 0 && <EmptyState>No tasks</EmptyState>}
          {groups[id].map(ticket => (
            <TicketRow
              key={ticket.id}
              ticket={ticket}
              group={label}
              selected={ticket.id === selectedTicketId}
              onSelect={() => onSelectTicket(ticket.id)}
            />
          ))}
        </section>
      ))}
    </div>
  )
}
