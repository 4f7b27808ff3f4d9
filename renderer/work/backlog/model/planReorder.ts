import type { JiraRankTicketInput, Ticket } from '../../../../shared/jira/jiraTickets'
import { rankOf } from './sortBacklogTickets'

type Sections = readonly { tickets: readonly Ticket[] }[]
type Reorder = { refusal: string } | { move: JiraRankTicketInput }

/**
 * What a ticket dropped on another asks of Jira: a place after the other one when it came from above, before
 * it when it came from below. Its neighbours are those that are shown, without one whose place in Jira is not known
 * here while that of the other is. Undefined when nothing would change.
 */
export function planReorder(sections: Sections, draggedId: string, targetId: string): Reorder | undefined {
  if (draggedId === targetId) return undefined
  const tickets = listBeside(sections, draggedId)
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
  const idOf = (ticket?: Ticket) => (hasRank(ticket) || !isAnyRanked ? ticket?.id : undefined)
  const beforeTicketId = idOf(neighbours.before)
  const afterTicketId = idOf(neighbours.after)
  return {
    move: {
      ticketId: draggedId,
      ...(beforeTicketId && { beforeTicketId }),
      ...(afterTicketId && { afterTicketId }),
    },
  }
}

/** The ticket whose place another one takes some steps on. Jira can only put it among those of its project. */
export function findStepTarget(sections: Sections, ticketId: string, steps: number): Ticket | undefined {
  const tickets = listBeside(sections, ticketId)
  const projectId = tickets[placeOf(tickets, ticketId)]?.projectId
  const others = tickets.filter(ticket => ticket.projectId === projectId)
  return others[Math.min(Math.max(placeOf(others, ticketId) + steps, 0), others.length - 1)]
}

/** For people who listen: where a ticket stands once it has taken another one's place. */
export function describePlace(sections: Sections, ticketId: string, targetId: string): string {
  const tickets = listBeside(sections, ticketId)
  const { key } = tickets[placeOf(tickets, ticketId)]!
  return `${key}, ${placeOf(tickets, targetId) + 1} of ${tickets.length}`
}

/** The section that holds a ticket. */
function listBeside(sections: Sections, ticketId: string): readonly Ticket[] {
  return sections.find(({ tickets }) => placeOf(tickets, ticketId) >= 0)?.tickets ?? []
}

function placeOf(tickets: readonly Ticket[], ticketId: string): number {
  return tickets.findIndex(({ id }) => id === ticketId)
}
