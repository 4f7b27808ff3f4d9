import type { Comment, Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import { jiraRequest } from './jiraRequest'
import { mapComment } from './mapComment'
import type { JiraComment } from './replies'

const PAGE_SIZE = 100

interface CommentPage {
  comments?: JiraComment[]
  startAt?: number
  maxResults?: number
  total?: number
}

export interface CommentReading {
  comments: Comment[]
  /** Whether these are all that the ticket has. */
  isComplete: boolean
}

/**
 * Lists all of a ticket's comments, the oldest first. With `since`, the newest come first, and only as many pages are
 * read as it takes to reach that time. The last of them may hold older comments too.
 */
export async function listJiraComments(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
  { since }: { since?: string } = {},
): Promise<CommentReading> {
  const order = since ? '-created' : 'created'
  const path = `/rest/api/3/issue/${encodeURIComponent(ticket.key)}/comment`
  const all: JiraComment[] = []
  const totals = new Set<number>()
  for (let startAt = 0; ; ) {
    const query = `maxResults=${PAGE_SIZE}&startAt=${startAt}&orderBy=${order}`
    const page = await jiraRequest<CommentPage>(site, `${path}?${query}`)
    const { comments = [], total = all.length + comments.length } = page
    all.push(...comments)
    totals.add(total)
    const isPast = !!since && comments.every(({ created }) => (utcTime(created) ?? '') < since)
    const isLast = comments.length === 0 || (page.startAt ?? startAt) + comments.length >= total
    if (isPast || isLast) {
      // A comment that is deleted while the pages are read moves another one out of all of them.
      const isComplete = isLast && totals.size === 1 && all.length >= total
      return { comments: all.map(comment => mapComment(site.connection.id, comment)), isComplete }
    }
    startAt += page.maxResults || PAGE_SIZE
  }
}
