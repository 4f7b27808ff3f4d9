import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import { getJiraAccountTimeZone } from './account'
import { ensureJiraIssueFields, type SiteFields } from './issueFields'
import { jiraRequest } from './jiraRequest'
import { formatJiraBound, quoteJql } from './jql'
import { mapIssue, mapStoryPoints } from './mapIssue'
import { arePrioritiesTranslated } from './priorities'
import { ticketId } from './recordIds'
import type { JiraIssue } from './replies'

/** The fields that a ticket record is made from, but for those that differ between sites. */
const TICKET_FIELDS = [
  'summary',
  'description',
  'status',
  'resolutiondate',
  'statuscategorychangedate',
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
  /** Both times count to the minute: their seconds are dropped. */
  updatedSince?: string
  updatedBefore?: string
}

/**
 * Reads one page of the projects' tickets, the most recently updated first. The account's time zone has to be known by
 * now: see `ensureJiraAccountTimeZone`.
 */
export function listJiraTicketPage(
  site: Site,
  projectKeys: readonly string[],
  { maxResults = 100, nextPageToken, ...bounds }: TicketPageQuery = {},
): Promise<JiraTicketPage> {
  return searchTickets(site, { jql: newestFirst(site, projectKeys, bounds), maxResults, nextPageToken })
}

function newestFirst(
  site: Site,
  projectKeys: readonly string[],
  { updatedSince, updatedBefore }: Pick<TicketPageQuery, 'updatedSince' | 'updatedBefore'>,
): string {
  const bound = (value: string, step: -1 | 1) =>
    quoteJql(formatJiraBound(value, step, getJiraAccountTimeZone(site.connection.id)))
  const clauses = [
    projectKeys.length > 0 && `project in (${projectKeys.map(quoteJql).join(', ')})`,
    updatedSince && `updated >= ${bound(updatedSince, -1)}`,
    updatedBefore && `updated < ${bound(updatedBefore, 1)}`,
  ]
  return `${clauses.filter(Boolean).join(' AND ')} ORDER BY updated DESC`.trim()
}

/** Lists when the hundred most recently updated tickets of a project were last updated. */
export async function listJiraUpdates(
  site: Site,
  projectKey: string,
  updatedSince?: string,
): Promise<Pick<Ticket, 'id' | 'updatedAt'>[]> {
  const jql = newestFirst(site, [projectKey], { updatedSince })
  const { issues = [] } = await search(site, { jql, maxResults: 100, fields: ['updated'] })
  const { id: connectionId } = site.connection
  return issues.map(({ id, fields }) => ({
    id: ticketId(connectionId, id),
    updatedAt: utcTime(fields?.updated) ?? '',
  }))
}

export async function searchJiraIssuesByJql(site: Site, jql: string, maxResults = 25): Promise<Ticket[]> {
  return (await searchTickets(site, { jql, maxResults })).tickets
}

async function searchTickets(site: Site, query: Omit<SearchQuery, 'fields'>): Promise<JiraTicketPage> {
  const known = await ensureJiraIssueFields(site)
  const { issues = [], nextPageToken } = await search(site, { ...query, fields: allFields(known) })
  return { tickets: await mapTickets(site, issues, known), nextPageToken }
}

export async function getJiraTicket(site: Site, ticketKey: string): Promise<Ticket> {
  const known = await ensureJiraIssueFields(site)
  const fields = encodeURIComponent(allFields(known).join(','))
  const path = `/rest/api/3/issue/${encodeURIComponent(ticketKey)}?fields=${fields}`
  const [ticket] = await mapTickets(site, [await jiraRequest<JiraIssue>(site, path)], known)
  return ticket!
}

/** How many tickets Jira reads at once by their ids. */
export const TICKETS_READ_BY_ID = 100

/**
 * Reads tickets by Jira's own ids, whether its search knows of them or not. Those that are gone, hidden or archived are
 * left out.
 */
export async function readJiraTicketsById(site: Site, externalIds: readonly string[]): Promise<Ticket[]> {
  const known = await ensureJiraIssueFields(site)
  const body = JSON.stringify({ issueIdsOrKeys: externalIds, fields: [...allFields(known), 'softArchived'] })
  const path = '/rest/api/3/issue/bulkfetch'
  const { issues = [] } = await jiraRequest<SearchReply>(site, path, { method: 'POST', body })
  const isArchived = ({ softArchived, fields }: JiraIssue) => softArchived || fields?.softArchived
  return mapTickets(
    site,
    issues.filter(issue => !isArchived(issue)),
    known,
  )
}

function allFields({ sprint, storyPoints }: SiteFields): string[] {
  return [...TICKET_FIELDS, sprint, ...storyPoints]
}

async function mapTickets(site: Site, issues: readonly JiraIssue[], known: SiteFields): Promise<Ticket[]> {
  const priorities = issues.map(({ fields }) => fields?.priority)
  const isTranslated = await arePrioritiesTranslated(site, priorities)
  return issues.map(issue =>
    mapIssue(site.connection, issue, {
      sprints: issue.fields?.[known.sprint],
      storyPoints: mapStoryPoints(issue, known.storyPoints),
      isTranslated,
    }),
  )
}

export interface JiraIssueKeyPage {
  issues: { externalId: string; key: string; updatedAt: string }[]
  nextPageToken?: string
}

/** Lists the issues of a project in the order of their keys, with the time when each was last updated. */
export async function listJiraIssueKeyPage(
  site: Site,
  projectKey: string,
  maxResults = 100,
  nextPageToken?: string,
): Promise<JiraIssueKeyPage> {
  const jql = `project = ${quoteJql(projectKey)} ORDER BY key ASC`
  const reply = await search(site, { jql, maxResults, nextPageToken, fields: ['updated'] })
  const issues = (reply.issues ?? []).map(({ id, key, fields }) => ({
    externalId: id,
    key,
    updatedAt: utcTime(fields?.updated) ?? '',
  }))
  return { issues, nextPageToken: reply.nextPageToken }
}

/** How many issues one answer holds when nothing but their ids is asked for. */
const ORDERED_IDS_PER_PAGE = 1000

/**
 * Lists the tickets of a project that are still to be planned or worked on, in the order that its team has given them.
 */
export async function listJiraBacklogOrder(site: Site, projectKey: string): Promise<string[]> {
  const open = '(statusCategory != Done OR sprint in openSprints())'
  const jql = `project = ${quoteJql(projectKey)} AND ${open} ORDER BY Rank ASC`
  // A ticket that is moved while the pages are read may come up on two of them.
  const ids = new Set<string>()
  let nextPageToken: string | undefined
  do {
    const reply = await search(site, { jql, maxResults: ORDERED_IDS_PER_PAGE, nextPageToken, fields: ['id'] })
    for (const { id } of reply.issues ?? []) ids.add(ticketId(site.connection.id, id))
    nextPageToken = reply.nextPageToken
  } while (nextPageToken)
  return [...ids]
}

interface SearchQuery {
  jql: string
  maxResults: number
  fields: readonly string[]
  nextPageToken?: string
}

function search(site: Site, query: SearchQuery): Promise<SearchReply> {
  const body = JSON.stringify(query)
  return jiraRequest<SearchReply>(site, '/rest/api/3/search/jql', { method: 'POST', body })
}

/** How many issues a project has, by Jira's own estimate. */
export async function countJiraIssuesForProject(site: Site, projectKey: string): Promise<number> {
  const path = '/rest/api/3/search/approximate-count'
  const body = JSON.stringify({ jql: `project = ${quoteJql(projectKey)}` })
  const reply = await jiraRequest<{ count?: number }>(site, path, { method: 'POST', body })
  return reply.count ?? 0
}
