import type { JiraCreateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { logMain, summarizeError } from '../../log'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { createJiraTicket, getJiraCreateMetadata, type JiraIssueType } from '../jira/createTicket'
import { addToBoards } from '../sync/boardRecords'
import { storeFreshTickets } from './storeFreshTickets'
import { requireLegacyJiraWriteAccess } from './ticketAccess'

const CONNECT_FIRST = 'Connect Jira before creating a ticket.'

/** What a new ticket of the project may be. */
export async function listCreatableIssueTypes(projectKey: string): Promise<JiraIssueType[]> {
  return getJiraCreateMetadata(await requireLegacyJiraWriteAccess(CONNECT_FIRST), projectKey)
}

/** Creates the ticket in Jira and shows it at once. One that can't be stored here comes with the next sync. */
export async function createCachedTicket(input: JiraCreateTicketInput): Promise<Ticket> {
  const site = await requireLegacyJiraWriteAccess(CONNECT_FIRST)
  const { id: connectionId } = site.connection
  const ticket = await createJiraTicket(site, input)
  try {
    storeWhileConnected(connectionId, () => {
      storeFreshTickets(connectionId, [ticket])
      addToBoards(connectionId, ticket)
    })
  } catch (error) {
    logMain('warn', 'jira', `${ticket.key} was created, but not stored`, { error: summarizeError(error) })
  }
  return ticket
}
