/*
 * Sets a ticket's moves beside the commits and merge requests linked to it, and tells in sentences
 * where the two disagree. `buildTicketTruth` reads the store, shapes the records and hands the
 * same lists to `computeRealityChecks`, which reads nothing itself and can therefore be tested
 * with plain values. Both measure time up to the `now` they are given.
 */
import { DAY_MS } from '../../shared/dayMs'
import type { TicketTruth } from '../../shared/insights/insights'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { listCommitsForTicketFromDb } from '../store/gitlab/commitTicketLinks'
import { listMergeRequestsForTicketFromDb } from '../store/gitlab/mergeRequests'
import { listStatusEventsForTicketFromDb } from '../store/jira/statusEvents'
import { getTicketFromDb } from '../store/jira/tickets'

/**
 * Compared with the unrounded number of days and inclusive: 4.9 days pass without a remark,
 * exactly 5 do not.
 */
const STALE_CODE_ACTIVITY_DAYS = 5

/** Where a ticket really is: its moves beside its code. Nothing for one that isn't there or was deleted. */
export function buildTicketTruth(ticketId: string, now = new Date()): TicketTruth | undefined {
  const ticket = getTicketFromDb(ticketId)
  if (!ticket) return undefined
  const { id, key, title, status, assignee, createdAt, updatedAt, source } = ticket
  // Needed only for its time of last sync. No connection and one that was never synced come to the
  // same: the code is unknown.
  const gitlab = findConnectionForActiveWorkspace('gitlab')
  const events = listStatusEventsForTicketFromDb(ticketId)
  // Names the fields one by one so that the rest of the stored record stays out of the answer.
  const commits = listCommitsForTicketFromDb(ticketId).map(
    ({ shortSha, title, authorName, committedAt }) => ({ shortSha, title, authorName, committedAt }),
  )
  // `authorName` is spread in only when there is one, so the key is absent otherwise; the assignee
  // below is treated the same way.
  const mergeRequests = listMergeRequestsForTicketFromDb(ticketId).map(
    ({ iid, title, state, authorName, updatedAt, webUrl }) => ({
      iid,
      title,
      state,
      updatedAt,
      webUrl,
      ...(authorName && { authorName }),
    }),
  )
  return {
    ticket: {
      id,
      key,
      title,
      createdAt,
      updatedAt,
      status: status.name,
      statusCategory: status.category,
      ...(assignee && { assignee: assignee.displayName }),
      url: source.url,
    },
    transitions: events.map(({ createdAt, ...event }, index) => {
      // A stay ends with the next move, and the last one with `now`, which relies on the events
      // being listed oldest first. Moves 5, 2 and 2 days ago give stays of 3, 0 and 2 days.
      const end = Date.parse(events[index + 1]?.createdAt ?? now.toISOString())
      // Days may be fractions. The lower bound of 0 covers a `now` that lies before the last move,
      // and events whose times run backwards.
      return { ...event, at: createdAt, dwellDays: Math.max(0, (end - Date.parse(createdAt)) / DAY_MS) }
    }),
    commits,
    mergeRequests,
    realityChecks: computeRealityChecks(
      {
        statusCategory: status.category,
        statusName: status.name,
        isCodeUnknown: !gitlab?.lastSyncedAt,
      },
      commits,
      mergeRequests,
      now,
    ),
  }
}

/**
 * The category decides which checks apply, and the name only goes into the sentences, so a status
 * may be called anything.
 */
interface TicketState {
  statusCategory: string
  statusName: string
  /** True when GitLab was never read or isn't connected: missing code then says nothing about the ticket. */
  isCodeUnknown?: boolean
}

/** One sentence for each way in which the status and the code disagree. */
export function computeRealityChecks(
  { statusCategory, statusName, isCodeUnknown }: TicketState,
  commits: readonly Pick<TicketTruth['commits'][number], 'committedAt'>[],
  mergeRequests: readonly Pick<TicketTruth['mergeRequests'][number], 'state' | 'updatedAt'>[],
  now: Date,
): string[] {
  // The checks don't exclude each other, and their order here is the order of the sentences. A
  // ticket in progress whose only merge request was merged 9 days ago gets two: one for old
  // activity and one for the merge.
  const checks: string[] = []
  // Merge requests in other states are in neither count, but they still are linked code and still
  // have a time of last activity below.
  const open = mergeRequests.filter(({ state }) => state === 'opened').length
  const merged = mergeRequests.filter(({ state }) => state === 'merged').length
  if (statusCategory === 'done' && open)
    checks.push(`Marked ${statusName} but ${open} merge request${open === 1 ? ' is' : 's are'} still open.`)
  if (statusCategory === 'done' && !commits.length && !mergeRequests.length && !isCodeUnknown)
    checks.push(
      `Marked ${statusName} with no linked code — verify the work actually shipped or link the commits.`,
    )
  if (statusCategory === 'in_progress') {
    // Commits and merge requests count alike, and the latest of all their times decides.
    const times = [
      ...commits.map(({ committedAt }) => Date.parse(committedAt)),
      ...mergeRequests.map(({ updatedAt }) => Date.parse(updatedAt)),
    ]
    // The guard is needed because `Math.max()` of nothing is -Infinity, which would make the last
    // activity infinitely long ago.
    if (times.length) {
      const days = (now.getTime() - Math.max(...times)) / DAY_MS
      // Rounding down is for the sentence only: 6.9 days are over the limit and are told as 6d.
      if (days >= STALE_CODE_ACTIVITY_DAYS)
        checks.push(`${statusName} but the last code activity was ${Math.floor(days)}d ago.`)
    } else if (!isCodeUnknown) checks.push(`${statusName} with no linked code activity at all.`)
  }
  // Applies to every category but `done`, so also to tickets that were never started.
  if (statusCategory !== 'done' && merged)
    checks.push(
      `${merged} merge request${merged === 1 ? '' : 's'} already merged while the ticket is still ${statusName}.`,
    )
  return checks
}
