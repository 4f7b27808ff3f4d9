import type { Comment, Ticket } from '../../../shared/jiraTickets'
import { rebaseText } from '../../../shared/text/rebaseText'
import type { Site } from '../../http/accessSource'
import { ProviderError } from '../../http/errors'
import { refusalText } from '../refusalText'
import type { AdfDocument } from '../richText/adf'
import { adfToMarkdown } from '../richText/adfToMarkdown'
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

/** Returns the description as it reads now, when it was changed. `baseDescription` is what its change began from. */
export async function updateJiraTicket(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
  { title, description: typed, labels, priorityId, assigneeId }: JiraTicketPatch,
  baseDescription?: string,
): Promise<string | undefined> {
  const path = issuePath(ticket.key)
  const description =
    typed === undefined ? undefined : await mergeIntoJira(site, path, typed, baseDescription)
  const fields = {
    summary: title,
    description,
    labels,
    priority: priorityId === undefined ? undefined : { id: priorityId },
    assignee: assigneeId && { accountId: assigneeId },
  }
  const body = JSON.stringify({ fields })
  await jiraRequest(site, path, { method: 'PUT', body, allowEmptyResponse: true })
  return description && adfToMarkdown(description)
}

/** Jira's description as it is now, with what the writer changed and nothing else. */
async function mergeIntoJira(
  site: Site,
  path: string,
  typed: string,
  baseDescription: string | undefined,
): Promise<AdfDocument> {
  const issue = await jiraRequest<JiraIssue>(site, `${path}?fields=description`)
  const document = issue.fields?.description
  const newest = adfToMarkdown(document)
  const { text, isConflicting } = rebaseText(baseDescription ?? newest, typed, newest)
  if (isConflicting) throw new Error('The description was changed in Jira meanwhile. Sync, then save again.')
  return mergeDescription(document, text)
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
  entries?: { status?: number; errors?: string[] }[]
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
  if (failed)
    throw new ProviderError(refusalText('Jira', failed.status!, JSON.stringify(failed)), failed.status!)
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
