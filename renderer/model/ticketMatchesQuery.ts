import type { Ticket } from '../../shared/jira/jiraTickets'

/** Descriptions are long, so each ticket's text is put together once, not anew with every letter typed. */
const texts = new WeakMap<Ticket, string>()

function textOf(ticket: Ticket): string {
  const known = texts.get(ticket)
  if (known !== undefined) return known
  const { key, title, description, status, assignee, labels } = ticket
  const parts = [key, title, description.body, status.name, assignee?.displayName ?? '', ...labels]
  const text = parts.join(' ').toLowerCase()
  texts.set(ticket, text)
  return text
}

/** Whether the ticket's text holds the query. A blank query matches nothing. */
export function ticketMatchesQuery(ticket: Ticket, query: string): boolean {
  const wanted = query.trim().toLowerCase()
  return wanted !== '' && textOf(ticket).includes(wanted)
}
