/*
 * Answers from the local store with one ticket and, if asked, its comments. The lookup stays
 * within the scope given by the context, so a ticket elsewhere in the workspace counts as not
 * found.
 */
import { getTicketCommentsSyncedAt } from '../../../atlassian/sync/ticketComments'
import { listCommentsFromDb } from '../../../store/jira/comments'
import { findTicketInScope } from '../../../store/jira/ticketQueries'
import { flag, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { capComments, serializeTicket } from './ticketRecords'

/**
 * Given only when there are neither comments nor a sync time. With a sync time, an empty list is a
 * real answer.
 */
const NEVER_SYNCED =
  'Comments have never been synced for this ticket — an empty list does not mean there are none. Call refresh_ticket_from_jira to fetch them.'

export const getTicket = defineTool({
  name: 'get_ticket',
  description: 'Get cached ticket details by ticket key (for example PROJ-123) or internal id.',
  parameters: { ticketRef: requiredText('Ticket key or internal id'), includeComments: flag() },
  run({ ticketRef, includeComments }, { context }) {
    const ticket = findTicketInScope(context.ticketScope, ticketRef)
    if (!ticket) throw new Error(`Ticket not found in scope: ${ticketRef}`)
    // Leaves out the comment fields altogether, so the model doesn't take unread comments for
    // none.
    if (!includeComments) return { ticket: serializeTicket(ticket) }
    const comments = listCommentsFromDb(ticket.id)
    const commentsSyncedAt = getTicketCommentsSyncedAt(context.ticketScope.connectionId, ticket.id)
    return {
      ticket: serializeTicket(ticket),
      ...capComments(comments),
      commentsSyncedAt,
      commentsNote: comments.length || commentsSyncedAt ? undefined : NEVER_SYNCED,
    }
  },
})
