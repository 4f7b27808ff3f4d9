import type { Ticket } from '../../../shared/jira/jiraTickets'
import { upsertStatuses } from '../../store/jira/jiraStatuses'
import type { UpsertTicketsOptions } from '../../store/jira/tickets'
import { persistTicketPage } from '../sync/ticketPage'

/** Stores tickets as Jira has just given them, with their statuses, in whatever project they lie. */
export function storeFreshTickets(
  connectionId: string,
  tickets: readonly Ticket[],
  options: UpsertTicketsOptions = { sprintAuthoritative: true },
): void {
  for (const { projectId, status } of tickets) upsertStatuses(connectionId, projectId, [status])
  persistTicketPage(connectionId, tickets, options)
}
