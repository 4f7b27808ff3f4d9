/*
 * Checks a ticket's truth at two levels. `buildTicketTruth` runs against a store that the helpers
 * fill, which covers the reading and the length of each stay, while `computeRealityChecks` gets
 * plain values from a table. All times hang on the shared `now`, so days can be compared exactly.
 */
import { beforeEach, expect, test } from 'vitest'
import { ticketTruthSchema } from '../../shared/insights/insights'
import { setConnectionLastSyncedAt } from '../store/connections/connections'
import { daysAgo, deleteTicket, now, openInsightsStore, people, storeTicket } from './testing'
import { buildTicketTruth, computeRealityChecks } from './ticketTruth'

// The tests reuse ticket 1, so each needs a store of its own.
beforeEach(() => openInsightsStore())

// The moves lie 5, 2 and 2 days back, so the stays are 5 - 2 = 3 days, 2 - 2 = 0 days and, for the
// last one, the 2 days until `now`.
test('tells how long a ticket stayed in each status', () => {
  storeTicket(
    1,
    [
      [5, 'doing', 'todo', 'ada'],
      [2, 'review', 'doing'],
      [2, 'done'],
    ],
    { assignee: people.bob },
  )
  // Without a time of the last sync, missing code would not count and the remark expected below
  // would not appear.
  setConnectionLastSyncedAt('g', daysAgo(1))
  const truth = buildTicketTruth('c:ticket:1', now)
  // The truth has to pass the schema and come out of it unchanged.
  expect(ticketTruthSchema.parse(truth)).toEqual(truth)
  expect(truth).toMatchObject({
    ticket: { key: 'PAY-1', status: 'Done', assignee: 'Bob Ek' },
    transitions: [
      { fromStatus: 'To Do', toStatus: 'In Progress', actor: 'Ada Moreno', dwellDays: 3, at: daysAgo(5) },
      { toStatus: 'In Review', dwellDays: 0 },
      { toStatus: 'Done', dwellDays: 2 },
    ],
    realityChecks: [
      'Marked Done with no linked code — verify the work actually shipped or link the commits.',
    ],
  })
  setConnectionLastSyncedAt('g', '')
  // The same ticket, still without code, now draws no remark, because GitLab counts as unread.
  expect(buildTicketTruth('c:ticket:1', now)?.realityChecks).toEqual([])
  deleteTicket(1)
  expect(buildTicketTruth('c:ticket:1', now)).toBeUndefined()
})

/**
 * Both merge requests were touched within the last five days, so neither adds a remark about old
 * code activity to the rows that use it.
 */
const opened = { state: 'opened' as const, updatedAt: daysAgo(1) }
const merged = { state: 'merged' as const, updatedAt: daysAgo(2) }
const commit = (days: number) => ({ committedAt: daysAgo(days) })

test('misses no code where there is no GitLab to find it in', () => {
  // Replaces the store of the hook by one without a GitLab connection. A Done ticket and one in
  // progress then cover both remarks about missing code.
  openInsightsStore(['jira'])
  storeTicket(1, [[2, 'done']])
  storeTicket(2, [[2, 'doing']])
  for (const number of [1, 2]) expect(buildTicketTruth(`c:ticket:${number}`, now)?.realityChecks).toEqual([])
})

// The status is named "Review" in every row, which shows that the category decides and the name is
// only quoted. Of commits 9 and 4.9 days old the newer counts, and it is under the limit of 5; one
// of 6.9 days is over it and is told as 6d.
test.each([
  ['done', [], [opened, merged], ['Marked Review but 1 merge request is still open.']],
  ['done', [], [opened, opened], ['Marked Review but 2 merge requests are still open.']],
  ['in_progress', [], [], ['Review with no linked code activity at all.']],
  ['in_progress', [commit(9), commit(4.9)], [], []],
  ['in_progress', [commit(6.9)], [], ['Review but the last code activity was 6d ago.']],
  ['in_progress', [], [merged], ['1 merge request already merged while the ticket is still Review.']],
  ['todo', [], [merged, merged], ['2 merge requests already merged while the ticket is still Review.']],
  ['other', [], [], []],
])('%s with %j and %j', (statusCategory, commits, mergeRequests, checks) => {
  expect(computeRealityChecks({ statusCategory, statusName: 'Review' }, commits, mergeRequests, now)).toEqual(
    checks,
  )
})
