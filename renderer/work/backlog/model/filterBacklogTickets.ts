/*
 * Narrows a ticket list by a text query, where a blank query returns the same array.
 */
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { ticketMatchesQuery } from '../../../model/ticketMatchesQuery'

export function filterBacklogTickets(tickets: Ticket[], query: string): Ticket[] {
  return query.trim() ? tickets.filter(ticket => ticketMatchesQuery(ticket, query)) : tickets
}
