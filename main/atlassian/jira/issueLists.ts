import type { Board, Sprint } from '../../../shared/jira/jiraProjects'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { utcTime } from '../../http/utcTime'
import { jiraRequest } from './jiraRequest'
import { projectId, ticketId } from './recordIds'
import type { JiraIssue } from './replies'

/** Where a page begins: an offset, or a page token once Jira has moved these lists. */
export type PageStart = number | string

interface IssueListPage {
  issues: JiraIssue[]
  /** Absent on the last page. */
  nextStartAt?: PageStart
}

interface IssueListReply {
  issues?: JiraIssue[]
  total?: number
  isLast?: boolean
  nextPageToken?: string
}

/**
 * What is taken from these lists of a ticket. They give its texts as wiki markup, so that it is read again by its id.
 */
export interface ListedIssue {
  /** The id of the mirrored ticket. */
  id: string
  /** Jira's own id. */
  externalId: string
  projectId: string
  updatedAt: string
}

export async function listJiraSprintIssuePage(
  site: Site,
  sprint: Sprint,
  startAt: PageStart = 0,
  maxResults = 50,
): Promise<{ issues: ListedIssue[]; nextStartAt?: PageStart }> {
  const list = `sprint/${encodeURIComponent(sprint.source.externalId)}`
  const page = await listIssuePage(site, list, ['project', 'updated'], startAt, maxResults)
  const { id: connectionId } = site.connection
  const issues = page.issues.map(({ id, fields }) => ({
    id: ticketId(connectionId, id),
    externalId: id,
    projectId: projectId(connectionId, fields?.project?.id ?? 'unknown'),
    updatedAt: utcTime(fields?.updated) ?? '',
  }))
  return { issues, nextStartAt: page.nextStartAt }
}

export interface JiraIssueIdPage {
  issueIds: string[]
  nextStartAt?: PageStart
}

export function listJiraSprintIssueIdPage(
  site: Site,
  sprint: Sprint,
  startAt: PageStart = 0,
  maxResults = 100,
): Promise<JiraIssueIdPage> {
  const list = `sprint/${encodeURIComponent(sprint.source.externalId)}`
  return listIssueIdPage(site, list, startAt, maxResults)
}

export function listJiraBoardIssueIdsPage(
  site: Site,
  board: Board,
  startAt: PageStart = 0,
  maxResults = 50,
): Promise<JiraIssueIdPage> {
  const list = `board/${encodeURIComponent(board.source.externalId)}`
  return listIssueIdPage(site, list, startAt, maxResults)
}

async function listIssueIdPage(
  site: Site,
  list: string,
  startAt: PageStart,
  maxResults: number,
): Promise<JiraIssueIdPage> {
  const { issues, nextStartAt } = await listIssuePage(site, list, ['id'], startAt, maxResults)
  return { issueIds: issues.map(({ id }) => ticketId(site.connection.id, id)), nextStartAt }
}

/**
 * The connections for which Jira's new lists, which go by page tokens, have answered. Only those are asked for them
 * from then on. Jira removes the earlier lists, which go by offset, on 2027-01-30.
 */
const moved = new Set<string>()

async function listIssuePage(
  site: Site,
  list: string,
  fields: readonly string[],
  start: PageStart,
  maxResults: number,
): Promise<IssueListPage> {
  const query = `maxResults=${maxResults}&fields=${encodeURIComponent(fields.join(','))}`
  if (typeof start === 'number' && !moved.has(site.connection.id)) {
    try {
      const path = `/rest/agile/1.0/${list}/issue?startAt=${start}&${query}`
      return offsetPage(await jiraRequest<IssueListReply>(site, path), start)
    } catch (error) {
      if (!failedWith(error, 404, 410)) throw error
    }
  }
  // The new lists know no offsets, so whoever had read half of an earlier list begins again.
  const token = typeof start === 'string' ? `&nextPageToken=${encodeURIComponent(start)}` : ''
  const path = `/rest/software/1.0/${list}/issue?${query}${token}`
  const { issues = [], isLast, nextPageToken } = await jiraRequest<IssueListReply>(site, path)
  moved.add(site.connection.id)
  return { issues, nextStartAt: isLast ? undefined : nextPageToken }
}

/** Finds out where a list by offset goes on. Some answers say how many issues there are, others whether more follow. */
function offsetPage({ issues = [], total, isLast }: IssueListReply, start: number): IssueListPage {
  const next = start + issues.length
  const isDone = issues.length === 0 || (isLast ?? (total !== undefined && next >= total))
  return { issues, nextStartAt: isDone ? undefined : next }
}
