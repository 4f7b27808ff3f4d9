/*
 * Writes stored issues in the shape of the REST API. issueWriter does the shared work once: it
 * builds a table with a reader for each field id, settles which names are wanted and returns a
 * function to run on each issue. The readers hold on to the call, so times follow the caller's
 * time zone and ids are looked up in the site. Some fields are not stored but worked out, such as
 * the resolution from the status and its date from the histories.
 */
import { accountTime } from '../accountTime'
import type { Call } from '../site'
import type { SiteChange, SiteIssue, SiteSprint } from '../siteData'
import { commentReply } from './comments'
import { projectOf } from './findRecords'
import { issueTypeReply, priorityReply, projectReply, statusReply, userReply } from './records'

type Read = (issue: SiteIssue) => unknown

const SPRINT_ORDER = { closed: 0, active: 1, future: 2 }

/** The sprint field keeps every sprint an issue was ever in: the closed ones first. */
function sprintsOf({ site }: Call, issue: SiteIssue): SiteSprint[] {
  // Filtering makes a new array, so the sort leaves the site's own order alone. Closed 7, active 5
  // and future 6 come out in that order, as the id only decides within a state.
  return site.sprints
    .filter(({ id }) => issue.sprintIds.includes(id))
    .sort((a, b) => SPRINT_ORDER[a.state] - SPRINT_ORDER[b.state] || a.id - b.id)
}

/** When such a change was last made to an issue, or when the issue was made if its history has none. */
function lastChange({ created, histories }: SiteIssue, isSuch: (change: SiteChange) => boolean): string {
  // One fitting item is enough for a history entry to count. The times are sorted as text, so they
  // must share one sortable format for the last to be the newest.
  const times = histories.flatMap(change => (change.items.some(isSuch) ? [change.created] : []))
  return times.sort().at(-1) ?? created
}

function fieldReaders(call: Call): Record<string, Read> {
  const { site, caller } = call
  const { sprintFieldId, storyPointsFieldId } = site.settings
  const time = (utc: string) => accountTime(utc, caller?.timeZone ?? 'UTC')
  const categoryOf = (statusId: string | null) => site.statuses.find(({ id }) => id === statusId)?.category
  const isDone = ({ statusId }: SiteIssue) => categoryOf(statusId) === 'done'
  // Counts a status change only if the old status is still known and the new one is in another
  // category. A move between two "indeterminate" statuses doesn't count, nor does one from a
  // status that the site no longer has.
  const changesCategory = ({ field, from, to }: SiteChange) =>
    field === 'status' && ![categoryOf(to), undefined].includes(categoryOf(from))
  // Most workflows resolve an issue when it is finished. In others, its team does so later.
  const resolves = (change: SiteChange) =>
    changesCategory(change) || (change.field === 'resolution' && !!change.to)
  return {
    summary: ({ summary }) => summary,
    description: ({ description }) => description,
    issuetype: issue => issueTypeReply(site, projectOf(site, issue), issue.typeId),
    project: issue => projectReply(site, projectOf(site, issue)),
    status: ({ statusId }) => statusReply(site, statusId),
    priority: ({ priorityId }) => priorityReply(call, priorityId),
    assignee: ({ assigneeId }) => userReply(site, assigneeId),
    reporter: ({ reporterId }) => userReply(site, reporterId),
    creator: ({ reporterId }) => userReply(site, reporterId),
    labels: ({ labels }) => labels,
    created: ({ created }) => time(created),
    updated: ({ updated }) => time(updated),
    // A reopened issue has no date, even though its history holds one. If an issue was finished on
    // Monday and given a resolution on Wednesday, Wednesday is the date.
    resolutiondate: issue => (isDone(issue) ? time(lastChange(issue, resolves)) : null),
    statuscategorychangedate: issue => time(lastChange(issue, changesCategory)),
    resolution: issue =>
      isDone(issue) ? { id: '10000', name: 'Done', description: 'Work has been completed.' } : null,
    // An issue without a parent gives undefined here, so the writer leaves the field out instead
    // of sending null.
    parent: ({ parentKey }) => {
      const parent = site.issues.find(({ key }) => key === parentKey)
      return parent && { id: parent.id, key: parent.key, fields: { summary: parent.summary } }
    },
    comment: ({ comments }) => ({
      comments: comments.map(comment => commentReply(call, comment)),
      maxResults: comments.length,
      total: comments.length,
      startAt: 0,
    }),
    [storyPointsFieldId]: ({ storyPoints }) => storyPoints,
    softArchived: ({ archived }) => archived,
    [sprintFieldId]: issue => {
      const sprints = sprintsOf(call, issue)
      return sprints.length ? sprints : null
    },
  }
}

/**
 * Writes out issues with the fields asked for, by id; "*all" stands for every one. Asked for the id alone, the
 * searches give nothing else.
 */
export function issueWriter(
  call: Call,
  fields: readonly string[],
): (issue: SiteIssue) => { id: string; fields?: Record<string, unknown> } {
  const { url } = call.site
  const readers = fieldReaders(call)
  const everything = fields.some(name => name === '*all' || name === '*navigable')
  // Names with a leading "-" take fields away, after the rest is settled: "*all,-comment" gives
  // everything but the comments.
  const names = new Set(everything ? Object.keys(readers) : fields.filter(name => !name.startsWith('-')))
  for (const name of fields) if (name.startsWith('-')) names.delete(name.slice(1))
  // Also true when no name is left at all, and then the reply has no fields either.
  const onlyKeys = [...names].every(name => name === 'id' || name === 'key')
  return issue => {
    const reply = { expand: '', id: issue.id, self: `${url}/rest/api/3/issue/${issue.id}`, key: issue.key }
    if (onlyKeys) return reply
    const values: Record<string, unknown> = {}
    for (const name of names) {
      // Unknown names are passed over without an error. A null is kept, as it tells that the field
      // is empty.
      const value = readers[name]?.(issue)
      if (value !== undefined) values[name] = value
    }
    return { ...reply, fields: values }
  }
}
