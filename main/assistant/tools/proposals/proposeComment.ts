/*
 * Turns a comment written by the model into a pending proposal. Both texts are trimmed and checked
 * first, then the ticket is looked up in the turn's scope and the proposal saved against it.
 */
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { checkProposal, proposeForTicket } from './saveProposal'

export const proposeComment = defineTool({
  name: 'propose_comment',
  description:
    'Propose a comment on a Jira ticket. Creates a PENDING proposal a human reviews and applies or dismisses — it never posts to Jira directly.',
  parameters: {
    ticketRef: requiredText('Ticket key (e.g. QM-12) or id.'),
    bodyMarkdown: requiredText('Comment body in markdown.'),
  },
  run(input, turn) {
    // The names go along so that an error speaks of the model's own arguments.
    const { subject: ticketRef, content: contentMarkdown } = checkProposal(
      { name: 'ticketRef', text: input.ticketRef },
      { name: 'bodyMarkdown', text: input.bodyMarkdown },
    )
    return proposeForTicket(turn, ticketRef, { kind: 'comment', contentMarkdown })
  },
})
