/*
 * Draws one member's tickets as a list of buttons under a heading with their number, or a "No
 * activity" line when there are none. It holds no state of its own: a click hands the ticket to
 * `onOpenTicket`, and the caller decides what opens.
 */
import { useRef } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { StatusMark } from '../../foundation/components/StatusMark'
import { useStaggerReveal } from '../../foundation/motion/useStaggerReveal'

interface StandupTicketCardsProps {
  memberId: string
  tickets: readonly Ticket[]
  /**
   * Gets the very object that stands in `tickets`, not an id to look up.
   */
  onOpenTicket: (ticket: Ticket) => void
}

export function StandupTicketCards({ memberId, tickets, onOpenTicket }: StandupTicketCardsProps) {
  // Stays null while `tickets` is empty, since the element that carries it is rendered only when
  // there is a ticket to show.
  const cards = useRef<HTMLDivElement>(null)
  useStaggerReveal(cards, memberId)
  return (
    <section className="standup-tickets">
      <header className="panel__head">
        <h3>Tickets</h3>
        <span className="muted">{tickets.length}</span>
      </header>
      {tickets.length === 0 ? (
        <p className="standup-activity__none muted">No activity</p>
      ) : (
        <div ref={cards} className="standup-tickets__cards qm-scroll">
          {tickets.map(ticket => (
            <button
              key={ticket.id}
              type="button"
              className="standup-ticket qm-card qm-card--interactive"
              onClick={() => onOpenTicket(ticket)}
            >
              <span className="standup-ticket__head">
                <span className="key">{ticket.key}</span>
                <StatusMark category={ticket.status.category}>{ticket.status.name}</StatusMark>
              </span>
              <strong className="standup-ticket__title">{ticket.title}</strong>
            </button>
          ))}
        </div>
      )}
    </section>
  )
}
