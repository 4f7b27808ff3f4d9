/*
 * Proposes a new description for an existing ticket. The reference and the text are checked, the
 * ticket is found in the turn's scope, and the whole is saved as a pending proposal of its own
 * kind.
 */
import { requiredText, text } from '../parameters'
import { defineTool } from '../tool'
import { checkProposal, proposeForTicket } from './saveProposal'

export const proposeTicketUpdate = defineTool({
  name: 'propose_ticket_update',
  description:
    'Propose a rewritten description for an existing Jira ticket. This creates a PENDING proposal a human reviews in the app (with a diff against the current description) and applies or dismisses — it never writes to Jira directly. Pass the FULL replacement description in markdown.',
  parameters: {
    ticketRef: requiredText('Ticket key (e.g. QM-12) or id.'),
    patchMarkdown: requiredText('Full replacement description in markdown.'),
    rationale: text('One or two sentences on why this change is proposed.'),
  },
  run({ rationale, ...input }, turn) {
    // The patch is a whole description and not a diff, so it is stored as content just like a
    // comment's body.
    const { subject: ticketRef, content: contentMarkdown } = checkProposal(
      { name: 'ticketRef', text: input.ticketRef },
      { name: 'patchMarkdown', text: input.patchMarkdown },
    )
    // The rationale is optional and stays undefined when the model gives none.
    return proposeForTicket(turn, ticketRef, { kind: 'ticket_update', contentMarkdown, rationale })
  },
})
