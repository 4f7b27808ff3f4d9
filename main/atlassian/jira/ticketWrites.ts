import type { Comment, Ticket } from '../../../shared/jira/jiraTickets'
import { rebaseText } from '../../../shared/text/rebaseText'
import type { Site } from '../../http/accessSource'
import { ProviderError } from '../../http/errors'
import { refusalText } from '../refusalText'
import type { AdfDocument } from '../richText/adf'
import { adfToMarkdown } from '../richText/adfToMarkdown'
import { markdownToAdf } from '../richText/markdownToAdf'
import { mergeDescription } from '../richText/mergeDescription'
import { getJiraAccount } from './account'
import { listJiraComments } from './comments'
import { changeJira, jiraRequest } from './jiraRequest'
import { mapComment } from './mapComment'
import { userId } from './recordIds'
import type { JiraComment, JiraIssue } from './replies'
import { sendOrFind } from './sendOrFind'

/** What is to be changed of a ticket. A field that is absent stays as it is. */
export interface JiraTicketPatch {
  title?: string
  /** Markdown. */
  description?: string
  labels?: string[]
  priorityId?: string
  /** An account id; null leaves the ticket without an assignee. */
  assigneeId?: string | null
}

/**
 * Changes a ticket in Jira, and returns its description as it reads now, if that was changed. `baseDescription` is the
 * text that the writer began with.
 */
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
  await changeJira(site, path, { method: 'PUT', body, allowEmptyResponse: true })
  return description && adfToMarkdown(description)
}

/** Puts what the writer has changed, and nothing else, into the description that Jira has now. */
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

/** Moves a ticket to another status. `status` is Jira's id of the one that the transition leads to. */
export async function transitionJiraTicket(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
  transitionId: string,
  status?: string,
): Promise<void> {
  const path = issuePath(ticket.key)
  const send = async () => {
    await changeJira(site, `${path}/transitions`, {
      method: 'POST',
      body: JSON.stringify({ transition: { id: transitionId } }),
      allowEmptyResponse: true,
      sendOnce: true,
    })
    return true
  }
  const find = async () => {
    const { fields } = await jiraRequest<JiraIssue>(site, `${path}?fields=status`)
    return (status !== undefined && fields?.status?.id === status) || undefined
  }
  await sendOrFind(site, send, find, 'The move may have arrived: sync before you try again.')
}

export interface JiraRankInput {
  issueKey: string
  /** The ticket's new neighbor, given by its key as one of these two. */
  rankBeforeIssue?: string
  rankAfterIssue?: string
}

interface RankReply {
  entries?: { status?: number; errors?: string[] }[]
}

/** Moves a ticket in the backlog. Jira answers with a good status even if it could not, and says so in the answer. */
export async function rankJiraTicket(
  site: Site,
  { issueKey, rankBeforeIssue, rankAfterIssue }: JiraRankInput,
): Promise<void> {
  const reply = await changeJira<RankReply>(site, '/rest/agile/1.0/issue/rank', {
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

/** Posts a comment and returns it as Jira has it. Nothing when it was posted but the answer could not be read. */
export async function addJiraComment(
  site: Site,
  ticketKey: string,
  bodyMarkdown: string,
): Promise<Comment | undefined> {
  const body = markdownToAdf(bodyMarkdown)
  const send = async () => {
    const comment = await changeJira<JiraComment>(site, `${issuePath(ticketKey)}/comment`, {
      method: 'POST',
      body: JSON.stringify({ body }),
      sendOnce: true,
    })
    return { comment: comment && mapComment(site.connection.id, comment) }
  }
  const find = async (sentAt: string) => {
    const { accountId = '' } = await getJiraAccount(site)
    const author = userId(site.connection.id, accountId)
    const text = adfToMarkdown(body)
    const { comments } = await listJiraComments(site, { key: ticketKey }, { since: sentAt })
    const comment = comments.find(
      ({ author: { id }, body, createdAt }) => id === author && body.body === text && createdAt >= sentAt,
    )
    return comment && { comment }
  }
  const advice = 'The comment may have arrived: refresh before you send it again.'
  return (await sendOrFind(site, send, find, advice)).comment
}

function issuePath(ticketKey: string): string {
  return `/rest/api/3/issue/${encodeURIComponent(ticketKey)}`
}
