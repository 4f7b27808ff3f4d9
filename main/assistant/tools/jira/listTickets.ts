/*
 * Lists stored tickets within the context's scope and shortens each to a summary.
 */
import { listTicketsForScope } from '../../../store/jira/ticketQueries'
import { limit, oneOf, text } from '../parameters'
import { defineTool } from '../tool'
import { summarizeTicket } from './ticketRecords'

export const listTickets = defineTool({
  name: 'list_tickets',
  description: 'List tickets currently in scope. Optionally filter by status category or assignee name.',
  parameters: {
    statusCategory: oneOf('todo', 'in_progress', 'done', 'other'),
    assigneeContains: text(),
    limit: limit(50, 20),
  },
  // The parsed parameters go to the query unchanged, so their names have to match the options it
  // takes.
  run: (options, { context }) => listTicketsForScope(context.ticketScope, options).map(summarizeTicket),
})
