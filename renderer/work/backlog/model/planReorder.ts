import type { JiraRankTicketInput, Ticket } from '../../../../shared/jira/jiraTickets'
import { rankOf } from './sortBacklogTickets'

type Sections = readonly { tickets: readonly Ticket[] }[]
type Reorder = { refusal: string } | { move: JiraRankTicketInput }

/**
 * What a ticket dropped on another one asks of Jira: a place after that one when it came from above, before it when it
 * came from below. Jira is told the two neighbours that the ticket gets on screen. If only one of them has a rank, the
 * other is left out, since Jira may hold it anywhere. Undefined when nothing would change.
 */
export function planReorder(sections: Sections, draggedId: string, targetId: string): Reorder | undefined {
  if (draggedId === targetId) return undefined
  const tickets = listSectionOf(sections, draggedId)
  const from = placeOf(tickets, draggedId)
  const to = placeOf(tickets, targetId)
  if (from < 0 || to < 0) return { refusal: 'Drag within the same backlog section to update Jira order.' }
  if (tickets[from]!.projectId !== tickets[to]!.projectId)
    return { refusal: 'Jira can only reorder tickets from the same project backlog.' }

  // Taking the ticket out moves all that follow up by one, so the target's index is its place either way.
  const others = tickets.toSpliced(from, 1)
  const neighbours = { before: others[to], after: others[to - 1] }
  const hasRank = (ticket?: Ticket) => !!ticket && Number.isFinite(rankOf(ticket))
  const isAnyRanked = hasRank(neighbours.before) || hasRank(neighbours.after)
  const idIfTold = (ticket?: Ticket) => (hasRank(ticket) || !isAnyRanked ? ticket?.id : undefined)
  const beforeTicketId = idIfTold(neighbours.before)
  const afterTicketId = idIfTold(neighbours.after)
  return {
    move: {
      ticketId: draggedId,
      ...(beforeTicketId && { beforeTicketId }),
      ...(afterTicketId && { afterTicketId }),
    },
  }
}

/**
 * The ticket whose place another one takes when it moves by some steps, up if they are negative. Only tickets of its
 * own project count, since Jira ranks it only among those.
 */
export function findStepTarget(sections: Sections, ticketId: string, steps: number): Ticket | undefined {
  const tickets = listSectionOf(sections, ticketId)
  const projectId = tickets[placeOf(tickets, ticketId)]?.projectId
  const others = tickets.filter(ticket => ticket.projectId === projectId)
  return others[Math.min(Math.max(placeOf(others, ticketId) + steps, 0), others.length - 1)]
}

/** For people who listen: where a ticket stands once it has taken another one's place. */
export function describePlace(sections: Sections, ticketId: string, targetId: string): string {
  const tickets = listSectionOf(sections, ticketId)
  const { key } = tickets[placeOf(tickets, ticketId)]!
  return `${key}, ${placeOf(tickets, targetId) + 1} of ${tickets.length}`
}

/** All tickets of the section that holds a ticket, itself included. */
function listSectionOf(sections: Sections, ticketId: string): readonly Ticket[] {
  return sections.find(({ tickets }) => placeOf(tickets, ticketId) >= 0)?.tickets ?? []
}

function placeOf(tickets: readonly Ticket[], ticketId: string): number {
  return tickets.findIndex(({ id }) => id === ticketId)
}
