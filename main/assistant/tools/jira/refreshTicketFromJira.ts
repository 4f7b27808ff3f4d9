/*
 * Fetches one ticket and its comments from Jira, stores them and returns the fresh state. The
 * ticket must already be in the store, since its key is looked up there before Jira is asked.
 */
import { getJiraTicket } from '../../../atlassian/jira/tickets'
import { requireConnectedJiraRead } from '../../../atlassian/readAccess'
import { refreshJiraComments } from '../../../atlassian/tickets/comments'
import { storeFreshTickets } from '../../../atlassian/tickets/storeFreshTickets'
import { storeWhileConnected } from '../../../store/connections/storeWhileConnected'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { requireTicket } from './findTicket'
import { capComments, serializeTicket } from './ticketRecords'

export const refreshTicketFromJira = defineTool({
  name: 'refresh_ticket_from_jira',
  description:
    'Pull the latest ticket details and comments from Jira, update the local cache, and return the refreshed ticket.',
  parameters: { ticketRef: requiredText('Ticket key or internal id') },
  async run({ ticketRef }) {
    // Jira is asked by the key, while the comments are refreshed by the stored id.
    const { id, key } = requireTicket(ticketRef)
    const site = await requireConnectedJiraRead('Jira is not connected.')
    const ticket = await getJiraTicket(site, key)
    const connectionId = site.connection.id
    // Comes before the comments are fetched, so a failure there makes the tool fail but doesn't
    // hold back the ticket's update.
    storeWhileConnected(connectionId, () => storeFreshTickets(connectionId, [ticket]))
    return {
      ticket: serializeTicket(ticket),
      ...capComments(await refreshJiraComments(id)),
      source: 'jira-live',
    }
  },
})
