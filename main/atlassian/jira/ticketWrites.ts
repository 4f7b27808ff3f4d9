import type { Comment, Ticket } from '../../../shared/jiraTickets'
import type { Site } from '../../http/accessSource'
import { markdownToAdf } from '../richText/markdownToAdf'
import { mergeDescription } from '../richText/mergeDescription'
import { jiraRequest } from './jiraRequest'
import { mapComment } from './mapComment'
import type { JiraComment, JiraIssue } from './replies'

/** Only what is present is changed. */
export interface JiraTicketPatch {
  title?: string
  /** Markdown. */
  description?: string
  labels?: string[]
  priorityId?: string
  /** An account id; null leaves the ticket without an assignee. */
  assigneeId?: string | null
}

export async function updateJiraTicket(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
  { title, description, labels, priorityId, assigneeId }: JiraTicketPatch,
): Promise<void> {
  const path = issuePath(ticket.key)
  const fields = {
    summary: title,
    description:
      description === undefined
        ? undefined
        : mergeDescription(await readDescription(site, path), description),
    labels,
    priority: priorityId === undefined ? undefined : { id: priorityId },
    assignee: assigneeId && { accountId: assigneeId },
  }
  const body = JSON.stringify({ fields })
  await jiraRequest(site, path, { method: 'PUT', body, allowEmptyResponse: true })
}

/** As it is now, so that what the user did not touch stays as it is. */
async function readDescription(site: Site, path: string): Promise<unknown> {
  const issue = await jiraRequest<JiraIssue>(site, `${path}?fields=description`)
  return issue.fields?.description
}

export async function transitionJiraTicket(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
  transitionId: string,
): Promise<void> {
  await jiraRequest(site, `${issuePath(ticket.key)}/transitions`, {
    method: 'POST',
    body: JSON.stringify({ transition: { id: transitionId } }),
    allowEmptyResponse: true,
    sendOnce: true,
  })
}

export interface JiraRankInput {
  issueKey: string
  /** One of the two. */
  rankBeforeIssue?: string
  rankAfterIssue?: string
}

interface RankReply {
  entries?: { status?: number }[]
}

/** Jira tells of an issue that it could not move under a good status. */
export async function rankJiraTicket(
  site: Site,
  { issueKey, rankBeforeIssue, rankAfterIssue }: JiraRankInput,
): Promise<void> {
  const reply = await jiraRequest<RankReply | undefined>(site, '/rest/agile/1.0/issue/rank', {
    method: 'PUT',
    body: JSON.stringify({
      issues: [issueKey],
      rankBeforeIssue: rankBeforeIssue || undefined,
      rankAfterIssue: rankAfterIssue || undefined,
    }),
  })
  const failed = reply?.entries?.find(({ status = 200 }) => status >= 400)
  if (failed) throw new Error(`Jira request failed with HTTP ${failed.status}.`)
}

/** The comment as Jira has it now; nothing when it was posted but the answer could not be read. */
export async function addJiraComment(
  site: Site,
  ticketKey: string,
  bodyMarkdown: string,
): Promise<Comment | undefined> {
  const path = `${issuePath(ticketKey)}/comment`
  const comment = await jiraRequest<JiraComment | undefined>(site, path, {
    method: 'POST',
    body: JSON.stringify({ body: markdownToAdf(bodyMarkdown) }),
    sendOnce: true,
  })
  return comment && mapComment(site.connection.id, comment)
}

function issuePath(ticketKey: string): string {
  return `/rest/api/3/issue/${encodeURIComponent(ticketKey)}`
}
