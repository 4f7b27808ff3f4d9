import type { ConnectionSummary } from '../../../shared/connections'
import type { Ticket } from '../../../shared/jiraTickets'
import type { AccessSource } from '../../http/accessSource'
import { getJiraAccountTimeZone } from './account'
import { ensureJiraIssueFields, type SiteFields } from './issueFields'
import { jiraRequest } from './jiraRequest'
import { formatJiraBound, quoteJql } from './jql'
import { mapIssue, mapIssueSprint, mapStoryPoints } from './mapIssue'
import type { JiraIssue } from './replies'

/** All that a ticket record is made from, but for the fields that differ between sites. */
export const TICKET_FIELDS = [
  'summary',
  'description',
  'status',
  'assignee',
  'reporter',
  'priority',
  'labels',
  'project',
  'created',
  'updated',
]

interface SearchReply {
  issues?: JiraIssue[]
  nextPageToken?: string
}

export interface JiraTicketPage {
  tickets: Ticket[]
  /** Absent on the last page. */
  nextPageToken?: string
}

export interface TicketPageQuery {
  maxResults?: number
  nextPageToken?: string
  /** Both to the minute: seconds are dropped. */
  updatedSince?: string
  updatedBefore?: string
}

/** Newest update first. The account's time zone has to be known by now: see `ensureJiraAccountTimeZone`. */
export function listJiraTicketPage(
  connection: ConnectionSummary,
  access: AccessSource,
  projectKeys: readonly string[],
  { maxResults = 100, nextPageToken, updatedSince, updatedBefore }: TicketPageQuery = {},
): Promise<JiraTicketPage> {
  const bound = (value: string, step: -1 | 1) =>
    quoteJql(formatJiraBound(value, step, getJiraAccountTimeZone(connection.id)))
  const clauses = [
    projectKeys.length > 0 && `project in (${projectKeys.map(quoteJql).join(', ')})`,
    updatedSince && `updated >= ${bound(updatedSince, -1)}`,
    updatedBefore && `updated < ${bound(updatedBefore, 1)}`,
  ]
  const jql = `${clauses.filter(Boolean).join(' AND ')} ORDER BY updated DESC`.trim()
  return searchTickets(connection, access, { jql, maxResults, nextPageToken })
}

/** @public the assistant searches with it */
export async function searchJiraIssuesByJql(
  connection: ConnectionSummary,
  access: AccessSource,
  jql: string,
  maxResults = 25,
): Promise<Ticket[]> {
  return (await searchTickets(connection, access, { jql, maxResults })).tickets
}

async function searchTickets(
  connection: ConnectionSummary,
  access: AccessSource,
  query: { jql: string; maxResults: number; nextPageToken?: string },
): Promise<JiraTicketPage> {
  const known = await ensureJiraIssueFields(connection, access)
  const { issues = [], nextPageToken } = await search(connection, access, {
    ...query,
    fields: allFields(known),
  })
  return { tickets: issues.map(issue => mapTicket(connection, issue, known)), nextPageToken }
}

export async function getJiraTicket(
  connection: ConnectionSummary,
  access: AccessSource,
  ticketKey: string,
): Promise<Ticket> {
  const known = await ensureJiraIssueFields(connection, access)
  const fields = encodeURIComponent(allFields(known).join(','))
  const path = `/rest/api/3/issue/${encodeURIComponent(ticketKey)}?fields=${fields}`
  return mapTicket(connection, await jiraRequest<JiraIssue>(connection, access, path), known)
}

function allFields({ sprint, storyPoints }: SiteFields): string[] {
  return [...TICKET_FIELDS, sprint, ...storyPoints]
}

function mapTicket(connection: ConnectionSummary, issue: JiraIssue, known: SiteFields): Ticket {
  return mapIssue(connection, issue, {
    sprint: mapIssueSprint(connection.id, issue.fields?.[known.sprint]),
    storyPoints: mapStoryPoints(issue, known.storyPoints),
  })
}

export interface JiraIssueKeyPage {
  issues: { externalId: string; key: string }[]
  nextPageToken?: string
}

/** Which issues a project has, by key. */
export async function listJiraIssueKeyPage(
  connection: ConnectionSummary,
  access: AccessSource,
  projectKey: string,
  maxResults = 100,
  nextPageToken?: string,
): Promise<JiraIssueKeyPage> {
  const jql = `project = ${quoteJql(projectKey)} ORDER BY key ASC`
  const reply = await search(connection, access, { jql, maxResults, nextPageToken, fields: ['key'] })
  const issues = (reply.issues ?? []).map(({ id, key }) => ({ externalId: id, key }))
  return { issues, nextPageToken: reply.nextPageToken }
}

function search(connection: ConnectionSummary, access: AccessSource, query: object): Promise<SearchReply> {
  const body = JSON.stringify(query)
  return jiraRequest<SearchReply>(connection, access, '/rest/api/3/search/jql', { method: 'POST', body })
}

/** Jira's own estimate. */
export async function countJiraIssuesForProject(
  connection: ConnectionSummary,
  access: AccessSource,
  projectKey: string,
): Promise<number> {
  const path = '/rest/api/3/search/approximate-count'
  const body = JSON.stringify({ jql: `project = ${quoteJql(projectKey)}` })
  const reply = await jiraRequest<{ count?: number }>(connection, access, path, { method: 'POST', body })
  return reply.count ?? 0
}
