import type { JiraCreateTicketInput, Ticket } from '../../../shared/jiraTickets'
import type { Site } from '../../http/accessSource'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import { markdownToAdf } from '../richText/markdownToAdf'
import { jiraRequest } from './jiraRequest'
import { mapIssue } from './mapIssue'
import { getJiraTicket } from './tickets'

export interface JiraIssueType {
  id: string
  name: string
}

/** The first page of them, without those for sub-tasks. */
export async function getJiraCreateMetadata(site: Site, projectKey: string): Promise<JiraIssueType[]> {
  const path = `/rest/api/3/issue/createmeta/${encodeURIComponent(projectKey)}/issuetypes`
  const { issueTypes = [] } = await jiraRequest<{ issueTypes?: (JiraIssueType & { subtask?: boolean })[] }>(
    site,
    path,
  )
  return issueTypes.filter(({ subtask }) => !subtask).map(({ id, name }) => ({ id, name }))
}

/** The ticket as Jira has it. Once it exists there, failing to read it back is no failure. */
export async function createJiraTicket(
  site: Site,
  input: JiraCreateTicketInput & { priorityId?: string },
): Promise<Ticket> {
  const { projectKey, issueTypeId, title, description, labels, priorityId } = input
  const fields = {
    project: { key: projectKey },
    issuetype: { id: issueTypeId },
    summary: title,
    description: markdownToAdf(description),
    labels: labels?.length ? labels : undefined,
    priority: priorityId ? { id: priorityId } : undefined,
  }
  const created = await jiraRequest<{ id: string; key: string } | undefined>(site, '/rest/api/3/issue', {
    method: 'POST',
    body: JSON.stringify({ fields }),
    sendOnce: true,
  })
  if (!created?.key) throw new Error('Jira created the ticket, but did not say its key. Sync Jira to see it.')
  try {
    return await getJiraTicket(site, created.key)
  } catch {
    const known = listProjectsFromDb(site.connection.id).find(({ key }) => key === projectKey)
    const project = known && { id: known.source.externalId, key: projectKey }
    return mapIssue(site.connection, { ...created, fields: { ...fields, project, priority: undefined } })
  }
}
