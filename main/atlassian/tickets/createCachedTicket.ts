import type { JiraCreateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { logMain, summarizeError } from '../../log'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { createJiraTicket, getJiraCreateMetadata, type JiraIssueType } from '../jira/createTicket'
import { addToBoards } from '../sync/boardRecords'
import { storeFreshTickets } from './storeFreshTickets'
import { requireLegacyJiraWriteAccess } from './ticketAccess'

const CONNECT_FIRST = 'Connect Jira before creating a ticket.'

/** Lists the types that a new ticket of the project may have. */
export async function listCreatableIssueTypes(projectKey: string): Promise<JiraIssueType[]> {
  return getJiraCreateMetadata(await requireLegacyJiraWriteAccess(CONNECT_FIRST), projectKey)
}

/** Creates a ticket in Jira and stores it at once. If it can't be stored, it comes with the next sync. */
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
