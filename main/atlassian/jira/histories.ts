import type { Site } from '../../http/accessSource'
import { utcTime } from '../../http/utcTime'
import { jiraRequest } from './jiraRequest'
import type { JiraUser } from './replies'

/** One change of an issue, as Jira keeps it. */
export interface JiraHistory {
  id: string
  author?: JiraUser | null
  created: string
  items?: JiraChange[]
}

export interface JiraChange {
  field: string
  /** The former value. For the fields "status" and "resolution" it is Jira's id. */
  from?: string | null
  to?: string | null
  fromString?: string | null
  /** The new value's name. It isn't typed as a text, because without one this is the function that every object has. */
  toString: unknown
}

interface HistoryReply extends Omit<JiraHistory, 'created'> {
  created?: unknown
}

interface ChangelogReply {
  values?: HistoryReply[]
  startAt?: number
  total?: number
}

/** Reads one page of an issue's changes, the oldest first. */
export async function listJiraIssueChangelogPage(
  site: Site,
  issueKey: string,
  startAt = 0,
  maxResults = 100,
): Promise<{ histories: JiraHistory[]; nextStartAt?: number }> {
  const path = `/rest/api/3/issue/${encodeURIComponent(issueKey)}/changelog`
  const query = `startAt=${startAt}&maxResults=${maxResults}`
  const page = await jiraRequest<ChangelogReply>(site, `${path}?${query}`)
  const { values = [], total = values.length } = page
  const next = (page.startAt ?? 0) + values.length
  const isDone = values.length === 0 || next >= total
  return { histories: values.map(mapHistory), nextStartAt: isDone ? undefined : next }
}

interface BulkChangelogReply {
  issueChangeLogs?: { issueId: string; issueKey?: string; changeHistories?: HistoryReply[] }[]
  nextPageToken?: string
}

export interface JiraBulkChangelogPage {
  /** An issue may go on in the next page. Jira mostly names it by its id alone. */
  issues: { issueId: string; issueKey?: string; histories: JiraHistory[] }[]
  nextPageToken?: string
}

/** Reads the changes of status and resolution of many issues at once. Sites that can't do so answer HTTP 400 or 404. */
export async function listJiraBulkChangelogPage(
  site: Site,
  issueIdsOrKeys: readonly string[],
  nextPageToken?: string,
  maxResults = 100,
): Promise<JiraBulkChangelogPage> {
  const body = JSON.stringify({
    issueIdsOrKeys,
    fieldIds: ['status', 'resolution'],
    maxResults,
    nextPageToken,
  })
  const path = '/rest/api/3/changelog/bulkfetch'
  const reply = await jiraRequest<BulkChangelogReply>(site, path, { method: 'POST', body })
  const issues = (reply.issueChangeLogs ?? []).map(({ issueId, issueKey, changeHistories = [] }) => ({
    issueId,
    issueKey,
    histories: changeHistories.map(mapHistory),
  }))
  return { issues, nextPageToken: reply.nextPageToken }
}

/**
 * Times that are larger numbers than this are taken for milliseconds. Jira's documents give those of many issues'
 * histories in seconds.
 */
const MOST_SECONDS = 100_000_000_000

function mapHistory({ created, ...history }: HistoryReply): JiraHistory {
  const time = typeof created === 'number' && created < MOST_SECONDS ? created * 1000 : created
  return { ...history, created: utcTime(time) ?? new Date().toISOString() }
}
