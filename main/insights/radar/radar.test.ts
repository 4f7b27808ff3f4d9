/*
 * Runs whole radar passes against a filled store and checks which flags come out, how they outlive
 * later passes, and what the pulse and the percentile make of their input. Times are days before
 * the shared now, while later moves the clock forward, so that one test can run several passes.
 * Flags stay in the store between passes, so a test first stores its tickets and commits, then
 * runs a pass, and then lists.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import { getDb } from '../../store/database'
import { upsertCommitChangedPaths } from '../../store/gitlab/commitChangedPaths'
import { upsertCommitTicketLinks } from '../../store/gitlab/commitTicketLinks'
import {
  dismissRiskFlag,
  listActiveRiskFlags,
  snoozeRiskFlag,
  storeRiskPass,
} from '../../store/insights/riskFlags'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { createWorkspaceInDb } from '../../store/workspaces/workspaces'
import { buildPortfolioPulse } from '../portfolioPulse'
import {
  daysAgo,
  deleteTicket,
  now,
  openInsightsStore,
  statuses,
  storeCommit,
  storeSprint,
  storeTicket,
} from '../testing'
import { percentile } from './dwellBaselines'
import { runRiskRadarPass } from './runRiskRadarPass'

const later = (days: number) => new Date(now.getTime() + days * DAY_MS)
/**
 * The argument is the day on which the pass runs; list takes one too, so flags can be looked at on
 * a later day without another pass.
 */
const pass = (days = 0) => runRiskRadarPass('default', later(days))
const list = (days = 0) => listActiveRiskFlags('default', later(days))
/**
 * Runs a pass of its own, so everything that it should find has to be stored before the call.
 */
const titles = async () => {
  await pass()
  return list().map(({ title }) => title)
}
/**
 * Stores a commit that is this many days old and ties it to the ticket. The commit's number also
 * makes the link's id, so each call in a test needs a number of its own.
 */
const linkCommit = (number: number, days: number, ticket: number) =>
  upsertCommitTicketLinks([
    {
      id: `l${number}`,
      commitId: storeCommit(number, days).id,
      ticketId: `c:ticket:${ticket}`,
      jiraKey: `PAY-${ticket}`,
      linkSource: 'message_parse',
    },
  ])

// A least count of 1 lets a handful of moves serve as a baseline; with the default of 30 these
// tests would skip the stuck and sprint checks.
beforeEach(() => {
  openInsightsStore()
  saveWorkspacePreferencesToDb('default', { radarMinBaselineEvents: 1 })
})

describe('finds', () => {
  test('what stands far longer than usual, but nothing that was never begun', async () => {
    // Four stays of 1 to 4 days make a usual 3.
    for (const days of [1, 2, 3, 4])
      storeTicket(
        days,
        [
          [30, 'doing'],
          [30 - days, 'done'],
        ],
        { updatedAt: daysAgo(20) },
      )
    // The limit is 3 * 1.25 = 3.75 days, so 3.7 stays below it and 3.8 exceeds it.
    storeTicket(5, [[3.7, 'doing']])
    storeTicket(6, [[3.8, 'doing']])
    storeTicket(7, [[9, 'doing']])
    deleteTicket(7)
    // Its half day in progress joins the stays of 1 to 4 days, but the fourth of five values is
    // still 3. Its one day in To Do becomes that status's baseline, and the 28.5 days since its
    // return far exceed it.
    storeTicket(8, [
      [30, 'todo'],
      [29, 'doing'],
      [28.5, 'todo'],
    ])
    // This ticket has no move at all, and the next one is in a status that no ticket has left yet,
    // so there is no baseline for it.
    storeTicket(9)
    storeTicket(10, [[9, 'review']])
    expect(await titles()).toEqual([
      'PAY-6 stuck in In Progress for 4d (team p75: 3.0d)',
      'PAY-8 stuck in To Do for 29d (team p75: 1.0d)',
    ])
    // The evidence keeps tenths of a day, where the title rounds 3.8 to 4d.
    expect(list()[0]!.evidence).toEqual({
      ticketKey: 'PAY-6',
      ticketTitle: 'Ticket 6',
      status: 'In Progress',
      dwellDays: 3.8,
      p75Days: 3,
      multiplier: 1.25,
      lastMoveAt: daysAgo(3.8),
    })
  })

  test('tickets without code, and code without movement', async () => {
    // Finished work counts for 14 days: ticket 1 is inside, ticket 2 is a day too old, ticket 3
    // has a commit and ticket 4 is deleted.
    storeTicket(1, [[13, 'done']])
    storeTicket(2, [[15, 'done']])
    storeTicket(3, [[13, 'done']])
    linkCommit(1, 20, 3)
    storeTicket(4, [[13, 'done']])
    deleteTicket(4)
    // Both have a commit from the last seven days, but ticket 6 moved 13 days ago, which is within
    // the 14. Neither can be called stuck, since no stay in this status has ended and it has no
    // baseline.
    storeTicket(5, [[15, 'doing']])
    linkCommit(2, 6, 5)
    storeTicket(6, [[13, 'doing']])
    linkCommit(3, 6, 6)
    expect(await titles()).toEqual([
      'PAY-5 has 1 recent commit but no status movement in 14d',
      'PAY-1 marked Done with no linked code',
    ])
  })

  test('only what was finished lately, not old work that got a label or another done status', async () => {
    const today = { updatedAt: daysAgo(0.5) }
    // Today's update must not make a finish of 15 days ago look recent.
    storeTicket(1, [[15, 'done']], today)
    // The third value is the status that the ticket came from: going from done to released is no
    // new finish.
    storeTicket(2, [
      [15, 'done'],
      [2, 'released', 'done'],
    ])
    // This one was reopened and finished again 12 days ago, and that second finish counts.
    storeTicket(
      3,
      [
        [30, 'done'],
        [13, 'doing', 'done'],
        [12, 'done', 'doing'],
      ],
      today,
    )
    // No move tells when this one was finished.
    storeTicket(4, [], { status: statuses.done, ...today })
    expect((await titles()).sort()).toEqual([
      'PAY-3 marked Done with no linked code',
      'PAY-4 marked Done with no linked code',
    ])
  })

  // A sprint is behind when its done share is below half its elapsed share. At 50% the bar is 0.25
  // and 1 of 5 is 0.2; at 39% it is 0.195, which 0.2 passes; at 29% it is too early to judge.
  test.each([
    [50, 1, ['Sprint 1 is 50% elapsed but only 20% complete']],
    [39, 1, []],
    [29, 0, []],
  ])('a sprint that is behind: %d%% of the time, %d of 5 tickets', async (elapsed, done, expected) => {
    // The sprint lasts ten days, so 50% means that it began 5 days ago and ends in 5.
    const sprint = storeSprint(1, { startsAt: daysAgo(elapsed / 10), endsAt: daysAgo(elapsed / 10 - 10) })
    // Finishing 20 days ago keeps these tickets out of the check for missing code, so the sprint's
    // flag stands alone.
    for (const number of [1, 2, 3, 4, 5, 6])
      storeTicket(number, number <= done ? [[20, 'done']] : [[1, 'doing']], { sprint })
    // Were the sixth ticket counted, 1 of 6 would be about 0.167 and the 39% case would raise a
    // flag.
    deleteTicket(6)
    expect(await titles()).toEqual(expected)
  })

  test('files that change far more often than before, merges aside', async () => {
    let number = 0
    const change = (days: number, path: string, parentShas?: string[]) => {
      number += 1
      const { id } = storeCommit(number, days, { parentShas })
      upsertCommitChangedPaths(id, [{ path, changeType: 'modified' }])
    }
    const many = (count: number, days: number, path: string) => {
      for (let index = 0; index < count; index += 1) change(days, path)
    }
    // With commits from this week alone there is nothing to compare with, so the check is skipped
    // rather than flagging every file.
    many(6, 1, 'usual.ts')
    expect((await pass()).skipped).toEqual([
      'stuck_ticket: only 0 status events (< 1) — history too thin to baseline',
      'sprint_behind: skipped with stuck_ticket — history too thin to baseline',
      'churn_anomaly: no trailing churn history to baseline',
    ])
    // Eight commits in the four weeks before average 2 a week, and three times that is 6: the 6 of
    // usual.ts don't exceed it, the 7 of hot.ts do. A new file counts with 0.25 a week, so 5
    // commits are plenty.
    many(8, 20, 'usual.ts')
    many(7, 1, 'hot.ts')
    many(8, 20, 'hot.ts')
    many(5, 1, 'new.ts')
    many(4, 1, 'quiet.ts')
    // Two parents make this a merge; if it counted, quiet.ts would reach the least number of 5
    // commits.
    change(1, 'quiet.ts', ['a', 'b'])
    expect(await titles()).toEqual([
      'hot.ts churned 7× this week (trailing avg 2.0/wk)',
      'new.ts churned 5× this week (trailing avg 0.3/wk)',
    ])
  })

  test('nothing of tickets that belong to a Jira that is no longer connected', async () => {
    openInsightsStore(['gitlab'])
    // With Jira connected, this ticket would be flagged as done without code.
    storeTicket(1, [[2, 'done']])
    expect((await pass()).skipped).toHaveLength(3)
    expect(list()).toEqual([])
  })
})

test('a flag keeps what was decided about it, and goes with its reason', async () => {
  for (const number of [1, 2, 3, 4]) storeTicket(number, [[1, 'done']])
  expect(await pass()).toEqual({
    flags: 4,
    skipped: ['churn_anomaly: no trailing churn history to baseline'],
  })
  const [gone, dismissed, short, long] = list().map(({ id }) => id) as [string, string, string, string]
  dismissRiskFlag(dismissed)
  // On day 2 the short snooze is over and the long one isn't, which the lists below rely on.
  snoozeRiskFlag(short, later(1.5).toISOString())
  snoozeRiskFlag(long, later(3).toISOString())
  await pass(0.1)
  expect(list().map(({ id }) => id)).toEqual([gone])
  expect(
    list(2)
      .map(({ id }) => id)
      .sort(),
  ).toEqual([gone, short].sort())

  // The commits take away the reason of all four flags.
  for (const number of [1, 2, 3, 4]) linkCommit(number, 1, number)
  await pass(1)
  // The short snooze ends before the next pass, which would bring back a reason that is gone.
  expect(list(2)).toEqual([])
  // On day 1 the long snooze has two more days to run, so its flag outlives the reason; by day 2.5
  // half a day is left and the flag goes.
  expect(list(9).map(({ id }) => id)).toEqual([long])
  await pass(2.5)
  expect(list(9)).toEqual([])
})

test('a pass writes only the flags that it changes, and all that it found have its time', async () => {
  for (const number of [1, 2, 3]) storeTicket(number, [[1, 'done']])
  await pass()
  const [dismissed, snoozed] = list().map(({ id }) => id) as [string, string]
  dismissRiskFlag(dismissed)
  snoozeRiskFlag(snoozed, later(9).toISOString())
  // SQLite counts the rows changed since the connection was opened, so the difference between two
  // readings is what one pass wrote.
  const written = () => getDb().prepare('SELECT total_changes()').pluck().get() as number
  const before = written()
  await pass(0.1)
  // The time of the pass itself.
  expect(written() - before).toBe(1)
  // Both listed flags show the second pass's time although their rows weren't written again; the
  // dismissed one stays hidden.
  const times = (days: number) => list(days).map(({ computedAt }) => computedAt)
  expect(times(9)).toEqual([later(0.1), later(0.1)].map(time => time.toISOString()))

  for (const number of [1, 2, 3]) linkCommit(number, 1, number)
  await pass(1)
  await pass(2)
  // The snoozed flag keeps the time of the last pass that still found its reason.
  expect(times(9)).toEqual([later(0.1).toISOString()])
})

test("a pass leaves another client's flags alone", async () => {
  const { id } = createWorkspaceInDb(getDb(), 'Another client')
  const risk = { kind: 'stuck_ticket', targetId: 'theirs', title: 'Theirs', evidence: {} } as const
  // The pass below finds nothing, so a clean-up that ignored the workspace would remove this flag.
  storeRiskPass(id, daysAgo(1), [risk])
  await pass()
  expect(listActiveRiskFlags(id, now)).toMatchObject([{ title: 'Theirs' }])
})

test('the pulse counts this week beside the last, and what stands still', async () => {
  storeTicket(1, [
    [7, 'done'],
    [5, 'doing'],
    [3, 'done', 'doing'],
    [2, 'released', 'done'],
  ])
  storeTicket(2, [[8, 'done']])
  deleteTicket(2)
  // Of the tickets left in progress, this one last moved six days ago, beyond the limit of five;
  // the next moved four days ago.
  storeTicket(3, [[6, 'doing']], { updatedAt: daysAgo(1) })
  storeTicket(4, [[4, 'doing']], { updatedAt: daysAgo(9) })
  storeTicket(5, [[6, 'doing']])
  deleteTicket(5)
  // The pulse reads stored flags, so a pass has to run first. The tickets share one project, whose
  // count therefore equals the whole list.
  await pass()
  expect(await buildPortfolioPulse('default', now)).toEqual([
    {
      projectId: 'c:project:1',
      key: 'PAY',
      name: 'Payments',
      completedLast7d: 2,
      completedPrev7d: 1,
      velocityTrend: 'up',
      stuckCount: 1,
      riskFlagCount: list().length,
    },
  ])
  openInsightsStore([])
  expect(await buildPortfolioPulse('default', now)).toEqual([])
})

// The rank is rounded up: 0.75 of four values is the third, and of five, 3.75 becomes the fourth.
// The 10 comes first in the input to show that values are sorted as numbers, not as text.
test.each([
  [[], undefined],
  [[5], 5],
  [[10, 2, 3, 1], 3],
  [[10, 2, 3, 1, 4], 4],
])('three of four of %j are at most %s', (values, expected) => {
  expect(percentile(values, 0.75)).toBe(expected)
})
