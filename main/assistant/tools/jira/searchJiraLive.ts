/*
 * Sends a JQL query to Jira, passes what it finds to the local store and returns a short row for
 * each ticket.
 */
import { searchJiraIssuesByJql } from '../../../atlassian/jira/tickets'
import { requireConnectedJiraRead } from '../../../atlassian/readAccess'
import { withoutEdited } from '../../../atlassian/sync/ticketPage'
import { storeFreshTickets } from '../../../atlassian/tickets/storeFreshTickets'
import { serviceTime } from '../../../http/serviceTime'
import { storeWhileConnected } from '../../../store/connections/storeWhileConnected'
import { limit, requiredText } from '../parameters'
import { defineTool } from '../tool'

export const searchJiraLive = defineTool({
  name: 'search_jira_live',
  description:
    'Run a raw JQL query against Jira right now (bypasses the local cache) and cache the results. Use for anything outside synced projects, newer than the last sync, or needing JQL operators.',
  parameters: { jql: requiredText(), limit: limit(25, 25) },
  async run({ jql, limit }) {
    const site = await requireConnectedJiraRead('Jira is not connected.')
    if (!jql.trim()) throw new Error('jql is required.')
    // Taken before the search, since withoutEdited needs the moment of asking; a time read after
    // the answer would miss edits made meanwhile.
    const askedAt = serviceTime(site)
    // Adds context for the model and keeps Jira's own message, which may say what is wrong with
    // the query.
    const tickets = await searchJiraIssuesByJql(site, jql, limit).catch(error => {
      throw new Error(`JQL search failed: ${(error instanceof Error && error.message) || 'unknown error'}`)
    })
    const { id } = site.connection
    storeWhileConnected(id, () =>
      storeFreshTickets(id, withoutEdited(tickets, askedAt), { sprintAuthoritative: false }),
    )
    // Built from the full search result, not from what withoutEdited leaves for the store, so the
    // model sees each ticket as Jira returned it.
    return {
      jql,
      results: tickets.map(({ key, title, status, assignee, priority, updatedAt }) => {
        return { key, title, status: status.name, assignee: assignee?.displayName, priority, updatedAt }
      }),
      note: 'Results were refreshed into the local cache.',
    }
  },
})
