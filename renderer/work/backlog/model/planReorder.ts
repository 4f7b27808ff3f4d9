import type { JiraRankTicketInput, Ticket } from '../../../../shared/jira/jiraTickets'

type Reorder = { refusal: string } | { move: JiraRankTicketInput }

/**
 * What a ticket dropped on another asks of Jira: a place after the other one when it came from above, before
 * it when it came from below. Its neighbours are those that are shown. Undefined when nothing would change.
 */
export function planReorder(
  sections: readonly { tickets: readonly Ticket[] }[],
  draggedId: string,
  targetId: string,
): Reorder | undefined {
  if (draggedId === targetId) return undefined
  const holding = (id: string) => sections.find(({ tickets }) => tickets.some(ticket => ticket.id === id))
  const section = holding(draggedId)
  if (!section || section !== holding(targetId))
    return { refusal: 'Drag within the same backlog section to update Jira order.' }

  const from = section.tickets.findIndex(({ id }) => id === draggedId)
  const to = section.tickets.findIndex(({ id }) => id === targetId)
  if (section.tickets[from]!.projectId !== section.tickets[to]!.projectId)
    return { refusal: 'Jira can only reorder tickets from the same project backlog.' }

  // Taking the ticket out moves all that follow up by one, so the target's index is its place either way.
  const others = section.tickets.toSpliced(from, 1)
  const beforeTicketId = others[to]?.id
  const afterTicketId = others[to - 1]?.id
  return {
    move: {
      ticketId: draggedId,
      ...(beforeTicketId && { beforeTicketId }),
      ...(afterTicketId && { afterTicketId }),
    },
  }
}
