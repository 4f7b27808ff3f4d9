/*
 * Turns a Jira comment into the shared record, with Markdown for its rich text. A comment without
 * an author gets a user with the account id `unknown`, and one without a usable creation time gets
 * the present.
 */
import type { Comment } from '../../../shared/jira/jiraTickets'
import { utcTime } from '../../http/utcTime'
import { adfToMarkdown } from '../richText/adfToMarkdown'
import { mapUser } from './mapUser'
import { commentId } from './recordIds'
import type { JiraComment } from './replies'

export function mapComment(connectionId: string, comment: JiraComment): Comment {
  const { id, author, body, created, updated } = comment
  return {
    id: commentId(connectionId, id),
    author: mapUser(connectionId, author ?? { accountId: 'unknown' }),
    body: { format: 'markdown', body: adfToMarkdown(body) },
    createdAt: utcTime(created) ?? new Date().toISOString(),
    updatedAt: utcTime(updated),
  }
}
