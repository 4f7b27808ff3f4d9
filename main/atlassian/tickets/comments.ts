import type { Comment } from '../../../shared/jira/jiraTickets'
import { serviceTime } from '../../http/serviceTime'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { listCommentsFromDb, upsertComments } from '../../store/jira/comments'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { listJiraComments } from '../jira/comments'
import { addJiraComment } from '../jira/ticketWrites'
import { usersFromComments } from '../jira/usersOf'
import { saveCommentRecord } from '../sync/ticketComments'
import { requireCachedJiraTicketRead, requireCachedJiraTicketWrite } from './ticketAccess'

/** Reads all of a ticket's comments from Jira. Those that were removed there stay here. */
export async function refreshJiraComments(ticketId: string): Promise<Comment[]> {
  const { site, ticket } = await requireCachedJiraTicketRead(
    ticketId,
    'Connect Jira before refreshing comments.',
  )
  const { id, key } = ticket
  const { id: connectionId } = site.connection
  // Before the request: what is written while it is answered belongs to the next reading.
  const syncedAt = serviceTime(site)
  const comments = await listJiraComments(site, { key })
  storeWhileConnected(connectionId, () => {
    storeComments(connectionId, id, comments)
    saveCommentRecord(connectionId, {
      ticketId: id,
      ticketKey: key,
      syncedAt,
      commentCount: comments.length,
    })
  })
  return listCommentsFromDb(id)
}

/** Once Jira has the comment, no failure counts: told of one, people would post it again. */
export async function addCommentToCachedJiraTicket(
  ticketId: string,
  bodyMarkdown: string,
): Promise<Comment[]> {
  const { site, ticket } = requireCachedJiraTicketWrite(ticketId, 'Connect Jira before commenting.')
  const comment = await addJiraComment(site, ticket.key, bodyMarkdown)
  try {
    const { id } = site.connection
    if (comment) storeWhileConnected(id, () => storeComments(id, ticket.id, [comment]))
    return await refreshJiraComments(ticket.id)
  } catch {
    const stored = listCommentsFromDb(ticket.id)
    return !comment || stored.some(({ id }) => id === comment.id) ? stored : [...stored, comment]
  }
}

function storeComments(connectionId: string, ticketId: string, comments: readonly Comment[]): void {
  upsertUsers(connectionId, usersFromComments(comments))
  upsertComments(connectionId, ticketId, comments)
}
