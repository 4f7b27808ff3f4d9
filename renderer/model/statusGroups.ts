import type { StatusCategory, Ticket } from '../../shared/jira/jiraTickets'

/** The categories of statuses, in the order in which work passes through them. */
export const fallbackBoardStatuses: readonly { id: StatusCategory; label: string }[] = [
  { id: 'todo', label: 'To Do' },
  { id: 'in_progress', label: 'In Progress' },
  { id: 'done', label: 'Done' },
  { id: 'other', label: 'Other' },
]

export function groupTicketsByStatus(tickets: readonly Ticket[]): Record<StatusCategory, Ticket[]> {
  const groups: Record<StatusCategory, Ticket[]> = { todo: [], in_progress: [], done: [], other: [] }
  for (const ticket of tickets) groups[ticket.status.category].push(ticket)
  return groups
}
