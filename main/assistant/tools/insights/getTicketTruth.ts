/*
 * Resolves a ticket reference and hands the work of combining its lifecycle to buildTicketTruth.
 */
import { buildTicketTruth } from '../../../insights/ticketTruth'
import { requireTicket } from '../jira/findTicket'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'

export const getTicketTruth = defineTool({
  name: 'get_ticket_truth',
  description:
    "Where a ticket REALLY is: the combined lifecycle (status transitions with actors and dwell times, linked commits, merge requests with review state) plus computed reality-check divergences (e.g. Done with open MRs, In Progress with stale code). One call answers 'where is PROJ-123 really?'.",
  parameters: { ticketRef: requiredText('Ticket key (PROJ-123) or internal id.') },
  // The builder takes the stored id, so a key has to be resolved first; an unknown reference
  // throws before anything is built.
  run: ({ ticketRef }) => buildTicketTruth(requireTicket(ticketRef).id),
})
