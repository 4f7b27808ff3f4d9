import type { Comment } from '../../../shared/jira/jiraTickets'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { listCommentsFromDb, upsertComments } from '../../store/jira/comments'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { addJiraComment } from '../jira/ticketWrites'
import { usersFromComments } from '../jira/usersOf'
import { readTicketComments, storeTicketComments } from '../sync/ticketComments'
import { requireCachedJiraTicketRead, requireCachedJiraTicketWrite } from './ticketAccess'

/** Reads all of a ticket's comments from Jira, and returns what is stored then. */
export async function refreshJiraComments(ticketId: string): Promise<Comment[]> {
  const { site, ticket } = await requireCachedJiraTicketRead(
    ticketId,
    'Connect Jira before refreshing comments.',
  )
  const { id } = site.connection
  const reading = await readTicketComments(site, ticket)
  storeWhileConnected(id, () => storeTicketComments(id, reading))
  return listCommentsFromDb(ticket.id)
}

/**
 * Posts a comment, and returns all of the ticket's. Once Jira has the comment, no failure counts: told of one, people
 * would post it again.
 */
export async function addCommentToCachedJiraTicket(
  ticketId: string,
  bodyMarkdown: string,
): Promise<Comment[]> {
  const { site, ticket } = await requireCachedJiraTicketWrite(ticketId, 'Connect Jira before commenting.')
  const comment = await addJiraComment(site, ticket.key, bodyMarkdown)
  try {
    const { id } = site.connection
    if (comment)
      storeWhileConnected(id, () => {
        upsertUsers(id, usersFromComments([comment]))
        upsertComments(id, ticket.id, [comment])
      })
    return await refreshJiraComments(ticket.id)
  } catch {
    const stored = listCommentsFromDb(ticket.id)
    return !comment || stored.some(({ id }) => id === comment.id) ? stored : [...stored, comment]
  }
}
