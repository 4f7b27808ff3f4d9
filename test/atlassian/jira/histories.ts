/*
 * Serves the change history of issues in two ways: one issue's by offset, and that of many issues
 * by page token. The bulk route finds the issues, flattens their histories into one list ordered
 * by time, cuts a page from it and groups that page by issue again. Both write their changes
 * through itemReply, but the bulk reply gives times as milliseconds since the epoch, while the
 * other uses the caller's time zone, or UTC.
 */
import { accountTime } from '../accountTime'
import { jiraRefusal } from '../refusal'
import type { Call, Routes, Site } from '../site'
import type { SiteChange, SiteHistory, SiteIssue } from '../siteData'
import { findIssue, needIssue } from './findRecords'
import { offsetPageWithEnd } from './offsetPage'
import { userReply } from './records'

const NAMES: Record<string, string> = { issuetype: 'Issue Type', sprint: 'Sprint' }

/**
 * A text falls back to the raw value only when it is undefined; a text of null stays null.
 */
function itemReply(site: Site, { field, from, to, fromText = from, toText = to }: SiteChange): object {
  const { sprintFieldId, storyPointsFieldId } = site.settings
  // The ids of these two fields come from the settings, so the table is built for each change. A
  // match also decides that the field type is "custom".
  const custom = { [sprintFieldId]: 'Sprint', [storyPointsFieldId]: 'Story point estimate' }[field]
  /** A history keeps the name of a status that is gone. */
  const nameOf = (id: string | null, text: string | null) =>
    (field === 'status' && site.statuses.find(status => status.id === id)?.name) || text
  return {
    field: custom ?? NAMES[field] ?? field,
    fieldtype: custom ? 'custom' : 'jira',
    fieldId: field,
    from,
    fromString: nameOf(from, fromText),
    to,
    toString: nameOf(to, toText),
  }
}

interface Entry {
  issue: SiteIssue
  history: SiteHistory
  items: SiteChange[]
}

/** Every history entry of the issues, oldest first whoever it belongs to: so an issue comes up on many pages. */
function entriesOf(issues: Iterable<SiteIssue>, fields: readonly unknown[]): Entry[] {
  const entries: Entry[] = []
  for (const issue of issues) {
    for (const history of issue.histories) {
      // Without field ids every item counts. An entry left with no items is dropped, so it takes
      // up no room on a page.
      const items = history.items.filter(({ field }) => !fields.length || fields.includes(field))
      if (items.length) entries.push({ issue, history, items })
    }
  }
  // Times are compared as text, which relies on them all having the same sortable format. Entries
  // of the same moment go by issue number, so that pages stay in a steady order.
  return entries.sort((a, b) =>
    a.history.created < b.history.created
      ? -1
      : a.history.created > b.history.created
        ? 1
        : Number(a.issue.id) - Number(b.issue.id),
  )
}

function bulkFetch(call: Call) {
  const { site, body } = call
  const { issueIdsOrKeys, fieldIds = [], maxResults = 1000, nextPageToken } = body
  if (!site.settings.bulkChangelog) throw jiraRefusal(404, 'The requested resource does not exist.')
  if (!Array.isArray(issueIdsOrKeys) || !issueIdsOrKeys.length || issueIdsOrKeys.length > 1000) {
    throw jiraRefusal(400, 'issueIdsOrKeys must hold between 1 and 1000 ids or keys.')
  }
  if (!Array.isArray(fieldIds) || fieldIds.length > 10)
    throw jiraRefusal(400, 'fieldIds must hold at most 10 ids.')
  // The set holds stored issues, not names, so an issue asked for by both key and id comes once.
  // Those not found are left out without an error.
  const issues = new Set(
    issueIdsOrKeys.map(key => findIssue(call, String(key))).filter(issue => issue !== undefined),
  )
  const entries = entriesOf(issues, fieldIds)
  const start = Number(nextPageToken ?? 0)
  // The token is an offset into the entries. With 5 entries and maxResults 2, token "2" gives
  // entries 2 and 3 and the next token "4"; from there the end is 6, so no token follows.
  const end = start + Math.min(Number(maxResults), 10_000)
  const pages = new Map<string, object[]>()
  for (const { issue, history, items } of entries.slice(start, end)) {
    // Groups keep the order in which their issues first appear on this page. An issue may come up
    // again on the next one, so a reader has to join the groups by issueId.
    const held = pages.get(issue.id) ?? []
    pages.set(issue.id, held)
    held.push({
      id: history.id,
      author: userReply(site, history.authorId),
      created: Date.parse(history.created),
      items: items.map(item => itemReply(site, item)),
    })
  }
  return {
    body: {
      issueChangeLogs: [...pages].map(([issueId, changeHistories]) => ({ issueId, changeHistories })),
      ...(end < entries.length ? { nextPageToken: String(end) } : {}),
    },
  }
}

export const historyRoutes: Routes = {
  'POST /rest/api/3/changelog/bulkfetch': bulkFetch,

  'GET /rest/api/3/issue/{key}/changelog': call => {
    const { site, caller } = call
    const { key, histories } = needIssue(call)
    const page = offsetPageWithEnd(call, histories, { usual: 100, most: 100 })
    const values = page.values.map(({ id, authorId, created, items }) => ({
      id,
      author: userReply(site, authorId),
      created: accountTime(created, caller?.timeZone ?? 'UTC'),
      items: items.map(item => itemReply(site, item)),
    }))
    return { body: { self: `${site.url}/rest/api/3/issue/${key}/changelog`, ...page, values } }
  },
}
