import { searchTicketsFromDb } from '../../../store/jira/ticketQueries'
import { limit, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { summarizeTicket } from './ticketRecords'

export const searchTickets = defineTool({
  name: 'search_tickets',
  description: 'Search tickets in the current scope by key, title, description, or labels.',
  parameters: { query: requiredText(), limit: limit(25, 15) },
  run: ({ query, limit }, { context: { ticketScope, scope } }) =>
    // Beside one ticket, a search stays in the project that the scope names.
    searchTicketsFromDb({ ...ticketScope, projectId: scope.projectId, query, limit }).map(summarizeTicket),
})
