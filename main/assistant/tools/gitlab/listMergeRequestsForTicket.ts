/*
 * Answers with a ticket's current status beside its linked merge requests, so the model can
 * compare the two. The links are read from the store by the ticket's id.
 */
import { listMergeRequestsForTicketFromDb } from '../../../store/gitlab/mergeRequests'
import { requireTicket } from '../jira/findTicket'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { summarizeMergeRequest } from './mergeRequestSummary'

export const listMergeRequestsForTicket = defineTool({
  name: 'list_mrs_for_ticket',
  description:
    'GitLab merge requests linked to a Jira ticket (via branch names and MR text). Shows real review/merge state.',
  parameters: { ticketKey: requiredText() },
  run({ ticketKey }) {
    const { id, key, status } = requireTicket(ticketKey, 'Ticket not found in cache')
    const mergeRequests = listMergeRequestsForTicketFromDb(id).map(summarizeMergeRequest)
    // Tells the model that an empty list speaks only for the cache.
    const note = mergeRequests.length ? undefined : 'No linked merge requests cached for this ticket.'
    return { ticket: { key, status: status.name }, mergeRequests, note }
  },
})
