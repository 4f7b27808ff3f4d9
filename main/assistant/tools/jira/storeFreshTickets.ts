import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { persistTicketPage } from '../../../atlassian/sync/ticketPage'
import { storeWhileConnected } from '../../../store/connections/storeWhileConnected'
import { upsertStatuses } from '../../../store/jira/jiraStatuses'

/** Tickets as Jira has just given them, in whatever project they lie. */
export function storeFreshTickets(connectionId: string, tickets: readonly Ticket[]): void {
  storeWhileConnected(connectionId, () => {
    for (const { projectId, status } of tickets) upsertStatuses(connectionId, projectId, [status])
    persistTicketPage(connectionId, tickets)
  })
}
