import type { JiraCreateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { isBlank } from '../../../shared/text/markdownLines'
import type { Site } from '../../http/accessSource'
import { AnswerLost } from '../../http/errors'
import { sleep } from '../../http/sleep'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import { markdownToAdf } from '../richText/markdownToAdf'
import { getJiraAccount } from './account'
import { changeJira, jiraRequest } from './jiraRequest'
import { quoteJql } from './jql'
import { mapIssue } from './mapIssue'
import { sendOrFind } from './sendOrFind'
import { getJiraTicket, searchJiraIssuesByJql } from './tickets'

export interface JiraIssueType {
  id: string
  name: string
}

/** Lists the types that a new ticket of the project may have: the first page of them, without those for sub-tasks. */
export async function getJiraCreateMetadata(site: Site, projectKey: string): Promise<JiraIssueType[]> {
  const path = `/rest/api/3/issue/createmeta/${encodeURIComponent(projectKey)}/issuetypes`
  const { issueTypes = [] } = await jiraRequest<{ issueTypes?: (JiraIssueType & { subtask?: boolean })[] }>(
    site,
    path,
  )
  return issueTypes.filter(({ subtask }) => !subtask).map(({ id, name }) => ({ id, name }))
}

interface NewTicket extends JiraCreateTicketInput {
  priorityId?: string
}

/** Creates a ticket and returns it as Jira has it. Once it exists there, failing to read it back is no failure. */
export function createJiraTicket(site: Site, input: NewTicket): Promise<Ticket> {
  return sendOrFind(
    site,
    () => sendTicket(site, input),
    sentAt => findSentTicket(site, input, sentAt),
    'The ticket may be there: sync before you create it again.',
  )
}

async function sendTicket(
  site: Site,
  { projectKey, issueTypeId, title, description, labels, priorityId }: NewTicket,
): Promise<Ticket> {
  const fields = {
    project: { key: projectKey },
    issuetype: { id: issueTypeId },
    summary: title,
    // An empty description is left out, since not every project has a field for it on its screen.
    description: isBlank(description) ? undefined : markdownToAdf(description),
    labels: labels?.length ? labels : undefined,
    priority: priorityId ? { id: priorityId } : undefined,
  }
  const created = await changeJira<{ id: string; key: string }>(site, '/rest/api/3/issue', {
    method: 'POST',
    body: JSON.stringify({ fields }),
    sendOnce: true,
  })
  if (!created?.key) throw new AnswerLost('Jira created the ticket, but did not say its key.')
  try {
    return await getJiraTicket(site, created.key)
  } catch {
    const known = listProjectsFromDb(site.connection.id).find(({ key }) => key === projectKey)
    const project = known && { id: known.source.externalId, key: projectKey }
    return mapIssue(site.connection, { ...created, fields: { ...fields, project, priority: undefined } })
  }
}

/** A ticket is searched for several times, because Jira's search knows of it only some seconds after it was created. */
const SEARCHES = 11
const SEARCH_INTERVAL_MS = 2_000

async function findSentTicket(
  site: Site,
  { projectKey, title }: JiraCreateTicketInput,
  sentAt: string,
): Promise<Ticket | undefined> {
  const { accountId = '' } = await getJiraAccount(site)
  const jql = `project = ${quoteJql(projectKey)} AND creator = ${quoteJql(accountId)} ORDER BY created DESC`
  for (let search = 1; search <= SEARCHES; search += 1) {
    const newest = await searchJiraIssuesByJql(site, jql, 10)
    const found = newest.find(ticket => ticket.title === title.trim() && ticket.createdAt >= sentAt)
    if (found) return found
    if (search < SEARCHES) await sleep(SEARCH_INTERVAL_MS)
  }
  return undefined
}
