/*
 * Returns the stored status moves of one ticket together with its current status, without asking
 * Jira.
 */
import { listStatusEventsForTicketFromDb } from '../../../store/jira/statusEvents'
import { requireTicket } from '../jira/findTicket'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'

export const getTicketHistory = defineTool({
  name: 'get_ticket_history',
  description: 'The full status-change timeline for a ticket: who moved it, from/to which status, and when.',
  parameters: { ticketRef: requiredText('Ticket key (PROJ-123) or internal id.') },
  run({ ticketRef }) {
    const { id, key, title, status } = requireTicket(ticketRef)
    // An empty list may only mean that no history was stored, so the note below keeps it from
    // passing for a ticket that never moved.
    const events = listStatusEventsForTicketFromDb(id)
    return {
      ticket: { key, title, currentStatus: status.name },
      events,
      note: events.length
        ? undefined
        : 'No status history cached yet — history syncs with Jira (180-day initial lookback).',
    }
  },
})
