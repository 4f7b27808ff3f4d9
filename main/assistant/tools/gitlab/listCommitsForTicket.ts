/*
 * Lists the stored commits linked to a ticket, found by its key in the active workspace's Jira
 * connection, in the short form of summarizeCommit.
 */
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { listCommitsForTicketFromDb } from '../../../store/gitlab/commitTicketLinks'
import { findTicketInScope } from '../../../store/jira/ticketQueries'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { summarizeCommit } from './commitSummary'

export const listCommitsForTicket = defineTool({
  name: 'list_commits_for_ticket',
  description: 'List GitLab commits linked to a Jira ticket key (for example PROJ-123).',
  parameters: { ticketKey: requiredText() },
  run({ ticketKey }) {
    // Only a missing connection is refused. One that no longer works will do, since everything
    // here is read from the store.
    const jira = findConnectionForActiveWorkspace('jira')
    if (!jira) throw new Error('Jira is not connected.')
    // No project is given, so the key isn't limited to the project of the talk.
    const ticket = findTicketInScope({ connectionId: jira.id }, ticketKey)
    if (!ticket) throw new Error(`Ticket ${ticketKey} is not in the local cache.`)
    return listCommitsForTicketFromDb(ticket.id).map(summarizeCommit)
  },
})
