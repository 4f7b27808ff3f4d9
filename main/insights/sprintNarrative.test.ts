/*
 * Checks the sprint report on a store that is opened anew before each test. Sprints, tickets,
 * commits and links go in first, then the report is built for a fixed `now`, so that day counts
 * come out exact. The last test needs no stored rows: it hands ready-made figures straight to the
 * comparison and checks its sentences and their rounding.
 */
import { beforeEach, expect, test } from 'vitest'
import { sprintNarrativeSchema } from '../../shared/insights/insights'
import { deleteCommitTicketLink, upsertCommitTicketLinks } from '../store/gitlab/commitTicketLinks'
import { upsertGitLabMergeRequests } from '../store/gitlab/mergeRequests'
import { upsertMrTicketLinks } from '../store/gitlab/mrTicketLinks'
import { sampleMergeRequest } from '../store/testing/sampleMergeRequest'
import { buildSprintNarrative, findPreviousSprintId } from './sprintNarrative'
import { buildSprintNarrativeDiff } from './sprintNarrativeDiff'
import {
  daysAgo,
  deleteTicket,
  now,
  openInsightsStore,
  people,
  storeCommit,
  storeSprint,
  storeTicket,
} from './testing'

const { ada, bob } = people

beforeEach(() => openInsightsStore())

test('tells what shipped with which code, what came late, what waits, and who had how much', () => {
  const sprint = storeSprint(1, { goal: 'Refunds' })
  const ofSprint = { sprint: { id: sprint.id, name: sprint.name } }
  // Created after the sprint's start, so it counts as added later as well as shipped.
  storeTicket(10, [[1, 'done']], { ...ofSprint, assignee: ada, createdAt: daysAgo(4) })
  // A creation time equal to the sprint's start isn't after it, which keeps this ticket out of
  // `addedAfterStart`. Its 4.35 days are reported as 4.4.
  storeTicket(9, [[4.35, 'doing']], { ...ofSprint, assignee: ada, createdAt: sprint.startsAt })
  // At 2.9 days it falls just short of the three that put a ticket at risk, so it is carried over
  // but not listed there.
  storeTicket(8, [[2.9, 'doing']], ofSprint)
  // With no move on record, `updatedAt` gives the wait: exactly 3 days, which is already enough to
  // be at risk.
  storeTicket(7, [], { ...ofSprint, assignee: bob, updatedAt: daysAgo(3) })
  storeTicket(6, [[1, 'done']], ofSprint)
  // A finished ticket that is then deleted must count nowhere, which leaves a total of 4.
  deleteTicket(6)
  const link = { ticketId: 'c:ticket:10', jiraKey: 'PAY-10', linkSource: 'message_parse' as const }
  // The more recent commit is stored first, yet the report must list the older one first.
  const [late, early, removed] = [storeCommit(1, 1), storeCommit(2, 2), storeCommit(3, 3)]
  upsertCommitTicketLinks([late, early, removed].map(({ id }) => ({ ...link, id, commitId: id })))
  // Without its link the third commit no longer counts for Ada, who ends up with 2.
  deleteCommitTicketLink(removed.id, link.ticketId)
  const [merged, opened] = [sampleMergeRequest(5, { state: 'merged' }), sampleMergeRequest(4)]
  // Stored as 5, 4 and expected back in order of `iid`.
  upsertGitLabMergeRequests('g', [merged, opened])
  upsertMrTicketLinks(
    [merged, opened].map(({ id }) => ({ ...link, id, mergeRequestId: id, linkSource: 'branch' })),
  )

  const narrative = buildSprintNarrative(sprint.id, now)
  // The schema must accept the report and hand it back unchanged, so the report holds no field
  // that the schema would drop or alter.
  expect(sprintNarrativeSchema.parse(narrative)).toEqual(narrative)
  const ticket = (number: number) => ({ key: `PAY-${number}`, title: `Ticket ${number}` })
  expect(narrative).toEqual({
    sections: {
      sprint: expect.objectContaining({ name: 'Sprint 1', state: 'active', goal: 'Refunds' }),
      shipped: [
        {
          ...ticket(10),
          assignee: 'Ada Moreno',
          commitShas: [early.shortSha, late.shortSha],
          mergeRequests: [
            { iid: 4, state: 'opened' },
            { iid: 5, state: 'merged' },
          ],
        },
      ],
      addedAfterStart: [{ ...ticket(10), createdAt: daysAgo(4) }],
      carryOver: [
        { ...ticket(7), status: 'To Do' },
        { ...ticket(8), status: 'In Progress' },
        { ...ticket(9), status: 'In Progress' },
      ],
      atRisk: [
        { ...ticket(9), status: 'In Progress', dwellDays: 4.4 },
        { ...ticket(7), status: 'To Do', dwellDays: 3 },
      ],
      load: [
        { name: 'Ada Moreno', ticketsCompleted: 1, ticketsTotal: 2, commits: 2 },
        { name: 'Bob Ek', ticketsCompleted: 0, ticketsTotal: 1, commits: 0 },
        { name: 'Unassigned', ticketsCompleted: 0, ticketsTotal: 1, commits: 0 },
      ],
      metrics: { total: 4, completed: 1, addedAfterStart: 1, carryOver: 3 },
    },
    diff: { lines: [] },
  })
  expect(() => buildSprintNarrative('gone')).toThrow('Sprint not found.')
  // With no Jira connection in the store, even a sprint that has just been stored can't be found.
  openInsightsStore(['gitlab'])
  expect(() => buildSprintNarrative(storeSprint(1).id)).toThrow('Sprint not found.')
})

test('what a closed sprint left unfinished belongs to its report, wherever it is by now', () => {
  const ended = storeSprint(1, { state: 'closed', startsAt: daysAgo(19), endsAt: daysAgo(5) })
  const next = storeSprint(2)
  const formerSprintIds = [ended.id]
  storeTicket(1, [[6, 'done']], { sprint: ended, assignee: ada })
  // Done by now, but in the next sprint: it completes that one and still counts as unfinished for
  // the sprint it left.
  storeTicket(2, [[1, 'done']], { sprint: next, formerSprintIds, assignee: ada })
  // In no sprint at present, so it is reported as moved on to the backlog. Created 8 days ago,
  // within a sprint that began 19 days ago, it is also the one ticket added after the start.
  storeTicket(3, [[7, 'doing']], { formerSprintIds, createdAt: daysAgo(8) })
  const { sections, diff } = buildSprintNarrative(next.id, now)
  expect(sections.metrics).toMatchObject({ total: 1, completed: 1, carryOver: 0 })
  expect(diff.lines).toContain('Carry-over down 2 tickets vs Sprint 1 (0 vs 2).')
  // Negative days lie ahead: this sprint begins in 5 days. Its state alone rules out a comparison,
  // though earlier sprints exist.
  const planned = storeSprint(3, { state: 'future', startsAt: daysAgo(-5), endsAt: daysAgo(-19) })
  expect(buildSprintNarrative(planned.id, now).diff).toEqual({ lines: [] })
  expect(buildSprintNarrative(ended.id, now).sections).toMatchObject({
    carryOver: [
      { key: 'PAY-2', title: 'Ticket 2', status: 'moved on to Sprint 2' },
      { key: 'PAY-3', title: 'Ticket 3', status: 'moved on to the backlog' },
    ],
    atRisk: [],
    load: [
      { name: 'Ada Moreno', ticketsCompleted: 1, ticketsTotal: 2 },
      { name: 'Unassigned', ticketsCompleted: 0, ticketsTotal: 1 },
    ],
    metrics: { total: 3, completed: 1, addedAfterStart: 1, carryOver: 2 },
  })
})

test('the sprint before is the one that ended last, if need be some hours after the next one began', () => {
  storeSprint(1, { startsAt: daysAgo(30), endsAt: daysAgo(16) })
  // Ends 0.2 days after sprint 3 begins. The day of tolerance moves the limit for sprint 3 from 2
  // days ago to 1 day ago, so this end still counts.
  storeSprint(2, { startsAt: daysAgo(16), endsAt: daysAgo(1.8) })
  storeSprint(3, { startsAt: daysAgo(2), endsAt: daysAgo(-12) })
  // With neither a start nor an end there is no point in time to look back from, hence no previous
  // sprint.
  storeSprint(4, { startsAt: undefined, endsAt: undefined })
  // Belongs to another project, so it must not be the answer for any of the others.
  storeSprint(5, { startsAt: daysAgo(16), endsAt: daysAgo(2), projectId: 'c:project:2' })
  expect([1, 2, 3, 4].map(number => findPreviousSprintId(`c:sprint:${number}`))).toEqual([
    undefined,
    'c:sprint:1',
    'c:sprint:2',
    undefined,
  ])
})

type Figures = [completed: number, carryOver: number, addedAfterStart: number]

// Half percents round towards the larger number: 41 after 40 is +2.5, told as 3%, while 39 after
// 40 is -2.5, told as 2%. A change below one percent is flat, as with 201 after 200. Equal figures
// give no line for carry-over or scope, and a previous sprint that completed nothing gives none
// for velocity.
test.each<[Figures, Figures, string, string[]]>([
  [
    [3, 5, 1],
    [4, 4, 3],
    'active',
    [
      'Velocity down 25% vs S (3 vs 4 completed).',
      'Carry-over up 1 ticket vs S (5 vs 4).',
      'Scope creep down: 1 ticket added after start vs 3.',
    ],
  ],
  [
    [201, 2, 2],
    [200, 4, 0],
    'closed',
    [
      'Velocity flat vs S (201 completed).',
      'Carry-over down 2 tickets vs S (2 vs 4).',
      'Scope creep up: 2 tickets added after start vs 0.',
    ],
  ],
  [[41, 0, 0], [40, 0, 0], 'closed', ['Velocity up 3% vs S (41 vs 40 completed).']],
  [
    [39, 6, 0],
    [40, 0, 0],
    'closed',
    ['Velocity down 2% vs S (39 vs 40 completed).', 'Carry-over up 6 tickets vs S (6 vs 0).'],
  ],
  [[5, 6, 0], [0, 0, 0], 'active', ['Carry-over up 6 tickets vs S (6 vs 0).']],
])('%j after %j of a sprint that is %s', (current, previous, state, lines) => {
  // The lists can stay empty because the comparison reads only the metrics and the previous
  // sprint's name.
  const sections = ([completed, carryOver, addedAfterStart]: Figures) => ({
    sprint: { id: '', name: 'S', state },
    shipped: [],
    addedAfterStart: [],
    carryOver: [],
    atRisk: [],
    load: [],
    metrics: { total: completed + carryOver, completed, carryOver, addedAfterStart },
  })
  expect(buildSprintNarrativeDiff(sections(current), sections(previous))).toEqual({
    previousSprintName: 'S',
    lines,
  })
})
