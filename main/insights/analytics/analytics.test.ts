/*
 * Runs the analytics query against a store that is opened anew for each test, and compares its
 * figures with tickets, sprints and commits placed a number of days before a fixed "now". The
 * tests go from the choice of the window to tickets and flow, then to commits and their authors,
 * and end with how far back the data is known. Unless a test names a sprint or custom dates, the
 * query covers seven days and compares them with the seven before.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { changelogSyncScope } from '../../atlassian/sync/historyCursor'
import { getDb } from '../../store/database'
import { updateHistoryOfGitLabProject } from '../../store/gitlab/gitlabProjects'
import { upsertGitLabUsers } from '../../store/gitlab/gitlabUsers'
import { saveSyncMetadata } from '../../store/sync/syncMetadata'
import { buildPortfolioPulse } from '../portfolioPulse'
import { buildSprintNarrative } from '../sprintNarrative'
import {
  daysAgo,
  deleteTicket,
  linkIdentity,
  now,
  openInsightsStore,
  people,
  project,
  queryAnalytics,
  statuses,
  storeCommit,
  storeSprint,
  storeTicket,
} from '../testing'
import { resolveRequestedWindow } from './scope'
import { withPortraits } from './withPortraits'

const { ada, bob } = people
/**
 * Joins name and value in one text, so that an expectation checks the order of the rows along with
 * their numbers.
 */
const values = (rows: { displayName: string; value: number }[]) =>
  rows.map(({ displayName, value }) => `${displayName} ${value}`)

beforeEach(() => openInsightsStore())

test('the window is that of the sprint, else the custom one, else the last days', () => {
  // The start carries an offset, so the window must give it as 08:00 UTC. Without an end, the
  // window runs until now.
  storeSprint(1, { startsAt: '2025-03-01T10:00:00+02:00', endsAt: undefined })
  // This one begins three days from now. A window can't start ahead, so asking for it falls back
  // to the last days.
  storeSprint(2, { startsAt: daysAgo(-3), endsAt: undefined })
  // Under way: begun eight days ago, with six to go. The window keeps the sprint's own end, but
  // daysInRange counts only the eight days that have passed.
  storeSprint(3, { startsAt: daysAgo(8), endsAt: daysAgo(-6) })
  const custom = { customSince: '2025-03-01', customUntil: '2025-03-01T06:00:00Z' }
  const window = (input: object) => resolveRequestedWindow({ timeScope: '72h', ...input }, now)
  const last = { since: daysAgo(3), until: daysAgo(0), daysInRange: 3 }
  expect(window({})).toEqual(last)
  // Custom dates count only as a pair in the right order. One alone, or an end before its start,
  // gives the last three days instead.
  expect(window({ customSince: '2025-03-01' })).toEqual(last)
  expect(window({ customSince: '2025-03-02', customUntil: '2025-03-01' })).toEqual(last)
  expect(window({ sprintId: 'c:sprint:2' })).toEqual(last)
  expect(window({ sprintId: 'c:sprint:3' })).toEqual({
    since: daysAgo(8),
    until: daysAgo(-6),
    daysInRange: 8,
  })
  // A sprint that isn't stored gives way to the custom dates. Their six hours still make one day
  // in range, which keeps daily averages from dividing by a fraction or zero.
  expect(window({ ...custom, sprintId: 'gone' })).toEqual({
    since: '2025-03-01T00:00:00.000Z',
    until: '2025-03-01T06:00:00.000Z',
    daysInRange: 1,
  })
  // A sprint that can be used wins over custom dates given beside it.
  expect(window({ ...custom, sprintId: 'c:sprint:1' })).toMatchObject({
    since: '2025-03-01T08:00:00.000Z',
    until: daysAgo(0),
  })
})

describe('tickets', () => {
  test('each figure counts by its own rule', async () => {
    // A move is written as days ago, new status, old status and who moved it. This ticket is done
    // twice in the window: Ada gets 2 and each of the two days gets 1, but the summary counts the
    // ticket once.
    storeTicket(
      1,
      [
        [3, 'done', 'doing', 'ada'],
        [2, 'doing', 'done', 'ada'],
        [1, 'done', 'doing', 'ada'],
      ],
      {
        assignee: ada,
      },
    )
    storeTicket(2, [[2, 'done', 'doing', 'bob']], { assignee: bob })
    // A deleted ticket keeps its past: it still counts as completed and as Bob's, but no longer as
    // active or open.
    deleteTicket(2)
    // Nobody is named here, so the completion shows in the day's figure and the summary but in no
    // person's row.
    storeTicket(3, [[2, 'done', 'doing']])
    // Going from one done status to another completes nothing anew, so yesterday's move adds
    // nothing. The ticket still counts as assigned to Bob.
    storeTicket(
      4,
      [
        [20, 'done'],
        [1, 'released', 'done', 'bob'],
      ],
      { assignee: bob },
    )
    // Completed nine days ago, which is the 1 of the previous window. Since it was reopened, it is
    // open and active now.
    storeTicket(
      5,
      [
        [9, 'done', 'doing', 'bob'],
        [1, 'doing', 'done', 'bob'],
      ],
      { assignee: bob },
    )
    // In the same status for six days, which makes it stuck although it was updated yesterday: an
    // update isn't a move.
    storeTicket(6, [[6, 'doing']], { assignee: ada, updatedAt: daysAgo(1) })
    // Belongs to a project outside the scope, so it must not appear among the open tickets.
    storeTicket(7, [], { projectId: 'c:project:2' })
    storeSprint(1)

    const result = await queryAnalytics()
    expect(values(result.ticketsCompleted)).toEqual(['Ada Moreno 2', 'Bob Ek 1'])
    expect(values(result.ticketsAssigned)).toEqual(['Bob Ek 3', 'Ada Moreno 2'])
    // Two days ago both the deleted ticket 2 and the unassigned ticket 3 were done, hence the 2 in
    // the middle.
    expect(result.ticketsCompletedPerDay).toEqual([
      { date: '2025-03-17', value: 1 },
      { date: '2025-03-18', value: 2 },
      { date: '2025-03-19', value: 1 },
    ])
    // Tickets 1, 2 and 3 make the current 3. Those still open are 5 and 6.
    expect(result.summary).toMatchObject({
      ticketsCompleted: { current: 3, previous: 1, delta: 2, trend: 'up' },
      activeAssignees: { current: 2, previous: 1 },
      openTickets: 2,
    })
    expect(result.spaceSummaries).toMatchObject([{ key: 'PAY', completed: { current: 3 }, openTickets: 2 }])
    expect(result.forecasts[0]!.recentThroughput).toBe(3)
    expect(result.contributorLoad).toMatchObject([
      { displayName: 'Ada Moreno', completedTickets: 2, activeTickets: 1, stuckTickets: 1, focusScore: 3.5 },
      { displayName: 'Bob Ek', completedTickets: 1, activeTickets: 1, stuckTickets: 0, focusScore: 2 },
    ])
  })

  test('what nobody has begun is stuck nowhere, and waits since its sprint began', async () => {
    const sprint = storeSprint(1)
    storeTicket(1, [], { sprint, assignee: ada })
    // A ticket without moves, in a status where work hasn't begun, is active but not stuck, in the
    // analytics as in the portfolio pulse.
    expect((await queryAnalytics()).contributorLoad).toMatchObject([{ activeTickets: 1, stuckTickets: 0 }])
    expect(await buildPortfolioPulse('default', now)).toMatchObject([{ stuckCount: 0 }])
    // With no move to count from, the wait is counted from the start of the sprint, five days ago.
    expect(buildSprintNarrative(sprint.id, now).sections.atRisk).toMatchObject([{ dwellDays: 5 }])
    // Its status has no category in Jira, which doesn't make it wait.
    storeTicket(2, [], { status: statuses.parked, assignee: ada })
    expect((await queryAnalytics()).contributorLoad).toMatchObject([{ activeTickets: 2, stuckTickets: 1 }])
    expect(await buildPortfolioPulse('default', now)).toMatchObject([{ stuckCount: 1 }])
  })

  test('a sprint that is under way is compared with as many days before it, and nothing is dated ahead', async () => {
    // The sprint began five days ago and ends after now. Only its elapsed days may set the length
    // of the comparison.
    storeSprint(1)
    // The array's index serves as the ticket's number, and its value as the days since the ticket
    // was done.
    for (const [number, days] of [1, 6, 9, 11, 14].entries())
      storeTicket(number, [[days, 'done', 'doing', 'ada']], { assignee: ada })
    const { summary, anomalies } = await queryAnalytics({ sprintId: 'c:sprint:1' })
    // The five days before the sprint hold the tickets done 6 and 9 days ago. Those of 11 and 14
    // days ago would slip in if the sprint's full length were used.
    expect(summary.ticketsCompleted).toMatchObject({ current: 1, previous: 2 })
    // Findings are dated with the end of the window, which here would lie in the future unless it
    // is held back to now.
    expect(anomalies.filter(({ occurredAt }) => occurredAt > now.toISOString())).toEqual([])
  })

  test('whoever had a ticket that moved in a past window was active in it', async () => {
    // The ticket is done today, but in the window from 25 to 15 days ago it had just been taken
    // up. Its present state must not hide that.
    const moves: Parameters<typeof storeTicket>[1] = [
      [20, 'doing'],
      [1, 'done', 'doing', 'ada'],
    ]
    storeTicket(1, moves, { assignee: ada })
    const { summary, ticketsAssigned } = await queryAnalytics({
      customSince: daysAgo(25),
      customUntil: daysAgo(15),
    })
    expect(summary.activeAssignees).toMatchObject({ current: 1, previous: 0 })
    expect(values(ticketsAssigned)).toEqual(['Ada Moreno 1'])
  })

  test('the flow is the time in each open status, within the window', async () => {
    // Each of the three heatmaps, by status, person and space, explains its own emptiness. First
    // there are no moves at all, then only a ticket that was done before the window began.
    expect((await queryAnalytics()).flowHeatmaps[0]!.coverageNotes).toEqual([
      'No Jira status-change history is cached for this scope.',
    ])
    storeTicket(1, [[20, 'done']])
    expect((await queryAnalytics()).flowHeatmaps.map(({ coverageNotes }) => coverageNotes[0])).toEqual(
      Array(3).fill('Status history exists, but no active dwell segments overlap this window.'),
    )
    // The window cuts the first stay: of the days from 30 to 5 ago only those from 7 to 5 ago
    // count, which makes 2. The review adds 1, and the time since it was done adds nothing.
    storeTicket(
      2,
      [
        [30, 'doing'],
        [5, 'review'],
        [4, 'done'],
      ],
      { assignee: ada },
    )
    // Never left its status, so its stay fills the window: 7 days. With the 2 days of ticket 2 the
    // average is 4.5.
    storeTicket(3, [[17, 'doing']])
    const [status, assignee, space] = (await queryAnalytics()).flowHeatmaps
    expect(status!.rows).toEqual([
      {
        label: 'In Progress',
        secondaryLabel: 'in_progress',
        segments: 2,
        averageDays: 4.5,
        maxDays: 7,
        outlierCount: 1,
        sampleTickets: [
          { ticketKey: 'PAY-3', days: 7 },
          { ticketKey: 'PAY-2', days: 2 },
        ],
      },
      {
        label: 'In Review',
        secondaryLabel: 'in_progress',
        segments: 1,
        averageDays: 1,
        maxDays: 1,
        outlierCount: 0,
        sampleTickets: [{ ticketKey: 'PAY-2', days: 1 }],
      },
    ])
    expect(assignee!.rows.map(({ label, maxDays }) => [label, maxDays])).toEqual([
      ['Unassigned', 7],
      ['Ada Moreno', 2],
    ])
    // The same three stays are grouped again by space, so none is lost between the heatmaps.
    expect(space!.rows).toMatchObject([{ label: 'PAY', secondaryLabel: 'Payments', segments: 3 }])
  })
})

describe('commits', () => {
  test('a linked person is one row, whatever name they commit under', async () => {
    upsertGitLabUsers('g', [
      { id: '7', displayName: 'Élodie', username: 'elo', email: 'elo@home.example', providerId: 'gitlab' },
    ])
    // The link makes Ada's Jira user and Élodie's GitLab user one person, whose row carries the
    // Jira name.
    linkIdentity('ada', 'g:gitlab-user:7')
    storeTicket(1, [[1, 'done', 'doing', 'ada']])
    storeTicket(2, [], { assignee: ada })
    const lines = { linesAdded: 3, linesDeleted: 1, linesTotal: 4 }
    // Without an e-mail address the name has to match, whatever its case. The next commit has a
    // strange name and is matched by its address instead.
    storeCommit(1, 1, { authorName: 'ÉLODIE', authorEmail: undefined, ...lines })
    storeCommit(2, 1, { authorName: 'x', authorEmail: 'ELO@home.example', ...lines })
    storeCommit(3, 2, { authorName: 'Zoe', authorEmail: 'Zoe@x', linesAdded: 5 })
    // The same person as in the commit before, since addresses are compared in lower case. Having
    // two parents, it counts as a commit, but its 900 lines don't count.
    storeCommit(4, 2, { authorName: 'Zoe', authorEmail: 'zoe@x', parentShas: ['a', 'b'], linesTotal: 900 })
    // An unknown author gets no row and adds nothing to the day, though the commit still counts
    // among those without line counts.
    storeCommit(5, 2, { authorName: 'Unknown' })
    // Nine days old: it is the one commit of the previous window.
    storeCommit(6, 9, { authorName: 'Zoe', ...lines })
    // Lies in a project that isn't selected, so no figure may include it.
    storeCommit(7, 1, { projectId: 'g:gitlab-project:2' })

    const result = await queryAnalytics()
    const person = { userKey: 'ada', displayName: 'Ada Moreno', jiraUserId: 'ada' }
    expect(result.commitsByVolume).toEqual([
      { userKey: 'zoe@x', displayName: 'Zoe', value: 2 },
      { ...person, gitlabUserId: 'g:gitlab-user:7', value: 2 },
    ])
    expect(values(result.linesTotal)).toEqual(['Ada Moreno 8', 'Zoe 5'])
    // Ada's 8 lines are spread over all seven days of the window, not over the days on which she
    // committed.
    expect(result.linesDailyAverage[0]).toMatchObject({ value: 8 / 7, secondaryValue: 7 })
    // These are commit 3, which has only its added lines, and commit 5, which has none.
    expect(result.commitsMissingLineStats).toBe(2)
    expect(result.commitsPerDay).toEqual([
      { date: '2025-03-18', value: 2 },
      { date: '2025-03-19', value: 2 },
    ])
    expect(result.summary.commits).toMatchObject({ current: 4, previous: 1 })
    expect(result.contributorLoad[0]).toMatchObject({
      commits: 2,
      completedTickets: 1,
      identityResolved: true,
    })
    const avatarUrl = 'https://g.example/elo.png'
    upsertGitLabUsers('g', [{ id: '7', displayName: 'Élodie', avatarUrl, providerId: 'gitlab' }])
    // Portraits are looked up after the figures were made, so a picture stored later still shows.
    // Zoe has no GitLab user and gets none.
    expect(withPortraits(result).contributorLoad.map(row => row.avatarUrl)).toEqual([avatarUrl, undefined])
  })

  test('each counts once however often it was rebased, beside a time that was read whole', async () => {
    const written = { title: 'Pay', authoredAt: daysAgo(5) }
    // The same title and time of writing under three commit ids, as a rebase leaves them, count as
    // one commit.
    for (const [number, day] of [3, 2, 1].entries()) storeCommit(number + 1, day, written)
    const commitsReadBackTo = async (commitsSince?: string) => {
      updateHistoryOfGitLabProject('g:gitlab-project:1', { commitsSince })
      return (await queryAnalytics()).summary.commits
    }
    const commits = { current: 1, previous: 0, delta: 1, trend: 'up' }
    const incomparable = { ...commits, previousIsIncomplete: true }
    expect(await commitsReadBackTo()).toEqual(incomparable)
    // The window before this one begins 14 days ago. History read back 13 days leaves one of its
    // days unknown, so the comparison is marked; with 14 it is whole.
    expect(await commitsReadBackTo(daysAgo(13))).toEqual(incomparable)
    expect(await commitsReadBackTo(daysAgo(14))).toEqual(commits)
    expect(await commitsReadBackTo('')).toEqual(commits)
  })
})

test('a window says from when on all of it is known, and is compared with nothing that was not read', async () => {
  storeCommit(1, 1)
  // Nobody counts the lines of older ones any more.
  storeCommit(2, 181)
  storeTicket(1, [[1, 'done', 'doing', 'ada']])
  const ask = async (days: number) => {
    const { summary, spaceSummaries, ...result } = await queryAnalytics({
      customSince: daysAgo(days),
      customUntil: now.toISOString(),
    })
    // Stays 1 even when the window of 300 days takes in the older commit.
    expect(result.commitsMissingLineStats).toBe(1)
    const metrics = [summary.commits, summary.ticketsCompleted, spaceSummaries[0]!.completed]
    // First from when commits and tickets are known, if the window reaches further back than that,
    // then whether commits, tickets and the space's tickets can be compared with the window
    // before.
    return [
      result.commitsKnownSince,
      result.ticketsKnownSince,
      ...metrics.map(({ previousIsIncomplete }) => !previousIsIncomplete),
    ]
  }
  expect(await ask(2)).toEqual([undefined, undefined, false, false, false])
  // Commits are now known for 170 days and ticket moves for 180, so that the two limits can be
  // told apart below.
  updateHistoryOfGitLabProject('g:gitlab-project:1', { commitsSince: daysAgo(170) })
  saveSyncMetadata('c', 'jira', changelogSyncScope(project), { historySince: daysAgo(180) })
  expect(await ask(80)).toEqual([undefined, undefined, true, true, true])
  // The window before this one reaches back 180 days: just within what is known of tickets, but
  // ten days too far for commits.
  expect(await ask(90)).toEqual([undefined, undefined, false, true, true])
  // The window itself now begins before the commits are known, so their date is given. Tickets
  // cover the window but not the one before it.
  expect(await ask(175)).toEqual([daysAgo(170), undefined, false, false, false])
  expect(await ask(300)).toEqual([daysAgo(170), daysAgo(180), false, false, false])
})

test('without connections there is nothing to tell, and with GitLab alone no tickets', async () => {
  openInsightsStore([])
  storeTicket(1, [[1, 'done', 'doing', 'ada']])
  // With nothing connected the answer has no stretch of time: it begins now, and counts as one
  // day.
  expect(await queryAnalytics()).toMatchObject({ since: daysAgo(0), daysInRange: 1, flowHeatmaps: [] })
  openInsightsStore(['gitlab'])
  storeTicket(1, [[1, 'done', 'doing', 'ada']])
  storeCommit(1, 1)
  const result = await queryAnalytics()
  expect([result.ticketsCompleted, result.commitsByVolume.length]).toEqual([[], 1])
  expect(result.flowHeatmaps[2]!.coverageNotes).toEqual(['No Jira spaces are selected for flow analysis.'])
  // Reading must not leave a transaction open on the shared database, where later writes would end
  // up inside it.
  expect(getDb().inTransaction).toBe(false)
})
