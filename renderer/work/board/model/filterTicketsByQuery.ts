import type { Ticket } from '../../../../shared/jira/jiraTickets'

/** Looks in keys and titles, as they stand on the cards. */
export function filterTicketsByQuery(tickets: Ticket[], query: string): Ticket[] {
  const wanted = query.trim().toLowerCase()
  if (!wanted) return tickets
  return tickets.filter(
    ({ key, title }) => key.toLowerCase().includes(wanted) || title.toLowerCase().includes(wanted),
  )
}
