/*
 * Checks the sprint report from its tickets to the prompt made of it: categories and outcomes, the
 * order of people, open items, selection, filters and shortening. The tests build small tickets
 * with a shared helper and pass them through the real report builder, so filters and digest are
 * tested on reports as the builder makes them.
 */
import { expect, test } from 'vitest'
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../../shared/teams/teams'
import { sampleTicket } from '../../../model/testing/sampleTicket'
import { buildCompactSprintAiReport, buildSprintAiPrompt, truncateForPrompt } from './compactReport'
import { buildSprintContributionReport } from './contributionReport'
import {
  filterSprintContributionReport,
  outcomeClass,
  reportWithSelectedContributors,
} from './filterContributions'

/**
 * "Closed" is not among the known outcome names, so a ticket with this status is expected to have
 * the outcome "Done".
 */
const done = { id: 'closed', name: 'Closed', category: 'done' } as const
/**
 * Also in the done category, but its name is a known outcome and is therefore kept.
 */
const wontFix = { ...done, name: "Won't Fix" }
const review = { id: 'review', name: 'In Review', category: 'in_progress' } as const

/**
 * Gives each ticket its own key. It runs on across all tests here, so no expectation should depend
 * on a certain number.
 */
let count = 0
/**
 * The display name serves as the assignee's id as well, and without a name the ticket has no
 * assignee. The given fields are spread last and so override the rest.
 */
function ticketOf(title: string, displayName?: string, fields: Partial<Ticket> = {}): Ticket {
  const assignee = displayName ? { id: displayName, displayName } : undefined
  return sampleTicket({ key: `T-${++count}`, title, assignee, ...fields })
}
const reportOf = (tickets: Ticket[], members?: Partial<TeamMember>[], movedOn = 0) =>
  buildSprintContributionReport({ name: 'Sprint 1' }, tickets, movedOn, members as TeamMember[])

// The rows rest on matches inside words and across texts: "LOGIN" contains "log", "docker"
// contains "doc", and "end" in a title followed by "call" in the body gives "end call".
test.each([
  [ticketOf('Fix the LOGIN', 'A'), 'infra/CI', 'To Do'],
  [ticketOf('Image', 'A', { labels: ['docker'], status: done }), 'documentation', 'Done'],
  [ticketOf('Transcript of a voice', 'A', { status: wontFix }), 'transcript correctness', "Won't Fix"],
  [
    ticketOf('Let the end', 'A', { description: { format: 'markdown', body: 'call it' } }),
    'voicemail handling',
    'To Do',
  ],
  [ticketOf('Pay', 'A', { status: review }), 'product/engineering', 'In Review'],
])('a ticket has a category and an outcome', (ticket, category, outcome) => {
  expect(reportOf([ticket]).contributors[0]?.tickets).toMatchObject([{ category, outcome }])
})

test('people stand in the order of their team, then by what they did, and last what nobody has', () => {
  const tickets = [
    ticketOf('Pay'),
    ticketOf('Pay', 'Zoe'),
    ticketOf('Pay', 'Cy'),
    ticketOf('Pay', 'Bo', { status: done }),
    ticketOf('Docs', 'Bo'),
    ticketOf('Pay', 'Ada'),
  ]
  // One member fits by name despite the lowercase spelling, the other only by the Jira user id.
  const report = reportOf(tickets, [
    { id: 'm1', displayName: 'zoe', sortOrder: 0 },
    { id: 'm2', displayName: 'Someone', jiraUserId: 'Ada', sortOrder: 1 },
  ])
  expect(report.contributors.map(({ displayName }) => displayName)).toEqual([
    'Zoe',
    'Ada',
    'Bo',
    'Cy',
    'Unattributed',
  ])
  // Bo's done ticket comes first in the list, so its category and outcome are named first.
  expect(report.contributors[2]?.impactSummary).toBe(
    'Bo contributed 2 tickets across product/engineering and documentation, with outcomes including Done and To Do.',
  )
  expect(report.executiveSummary).toBe(
    'Sprint 1 includes 6 tracked tickets, 1 completed outcomes, and work across product/engineering and documentation.',
  )
  // Only Bo's first ticket is done, which leaves five of six. The one without an assignee is
  // counted in both sentences.
  expect(report.openItems).toEqual([
    '1 tickets do not have an assignee in the local Jira cache.',
    '5 tickets are not in a done outcome yet.',
  ])

  // Cy and the unattributed entry are left out, and the added sentence names them in report order.
  const part = reportWithSelectedContributors(report, ['Bo', 'Ada', 'Zoe'])
  expect(part.openItems.at(-1)).toBe(
    '2 contributors were intentionally excluded from this generated report: Cy, Unattributed.',
  )
  // With everyone chosen the very same object comes back, not a copy.
  expect(
    reportWithSelectedContributors(
      report,
      report.contributors.map(({ id }) => id),
    ),
  ).toBe(report)

  const keysOf = (filters: object) =>
    filterSprintContributionReport(report, {
      query: '',
      category: '',
      outcome: '',
      ...filters,
    }).contributors.map(({ displayName, tickets: own }) => `${displayName} ${own.length}`)
  // The query is trimmed and lowercased, then matches the name, which keeps both of Bo's tickets.
  expect(keysOf({ query: ' BO ' })).toEqual(['Bo 2'])
  // A matching name doesn't lift the other filters: only one of the two tickets is done.
  expect(keysOf({ query: 'bo', outcome: 'Done' })).toEqual(['Bo 1'])
  // No name contains "docs", so only the ticket with that title remains.
  expect(keysOf({ query: 'docs' })).toEqual(['Bo 1'])
  expect(keysOf({ category: 'infra/CI' })).toEqual([])
})

// Each row expects exactly one open item, so the first needs a ticket that is both assigned and
// done.
test.each([
  [8, [ticketOf('Pay', 'A', { status: done })], '8 tickets moved on from this sprint.'],
  [1, [], '1 ticket moved on from this sprint.'],
  [0, [], 'No tickets are linked to this sprint in the local cache.'],
])('%d that moved on are an open item', (movedOn, tickets, item) =>
  expect(reportOf(tickets, [], movedOn).openItems).toEqual([item]),
)

// "Won't Fix" doesn't contain "fixed", so it isn't taken for done.
test.each([
  ['Done', 'done'],
  ['Fixed', 'done'],
  ["Won't Fix", 'other'],
  ['Cannot Reproduce', 'other'],
  ['As Designed', 'in-progress'],
])('%s looks %s', (outcome, look) => expect(outcomeClass(outcome)).toBe(look))

// Twenty people with five long tickets each make 100 tickets. The digest already drops five
// people, and the prompt drops five more to stay within its length, so it reports ten.
test('a report that is too long for a prompt tells of fewer people, and of how many it does not', () => {
  const people = Array.from({ length: 20 }, (_, index) => `Person ${index} ${'of a long name '.repeat(4)}`)
  const digest = buildCompactSprintAiReport(
    reportOf(people.flatMap(name => Array.from({ length: 5 }, () => ticketOf('word '.repeat(40), name)))),
  )
  expect(digest).toMatchObject({ contributorCount: 20, omittedContributorCount: 5, totalTickets: 100 })
  expect(digest.contributors).toHaveLength(15)
  const prompt = buildSprintAiPrompt(digest)
  expect(prompt.length).toBeLessThanOrEqual(7600)
  expect(prompt).toContain('"omittedContributorCount":10')
  // Runs of white space count as one space, so the text fits the limit of 3 exactly.
  expect(truncateForPrompt('  a \n b ', 3)).toBe('a b')
  // The cut falls right after the space, and the expected text has none before the ellipsis.
  expect(truncateForPrompt(`${'x'.repeat(178)} yyy`, 180)).toBe(`${'x'.repeat(178)}…`)
})
