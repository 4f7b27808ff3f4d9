/*
 * Tests the pure functions that turn tickets and sprints into the queue, and the one that plans a
 * move, without a page or a back end. Most inputs are deliberately out of order, so that a
 * function which merely kept their order would fail. The keys tell what part a ticket plays in its
 * case, and results are mostly compared by key or name alone.
 */
import { expect, test } from 'vitest'
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { formatDate } from '../../../model/formatDate'
import { sampleTicket } from '../../../model/testing/sampleTicket'
import { ticketMatchesQuery } from '../../../model/ticketMatchesQuery'
import { buildBacklogSections } from './buildBacklogSections'
import { filterBacklogTickets } from './filterBacklogTickets'
import { planReorder } from './planReorder'
import { sortBacklogTickets } from './sortBacklogTickets'
import { formatSprintSubtitle } from './sprints'
import { filterTicketsByStatuses, listBacklogStatusOptions } from './statuses'

/**
 * The id equals the name, so inSprint('S2') points at sprint('S2'). The extra fields come last and
 * may replace any default.
 */
const sprint = (name: string, state: Sprint['state'], fields: Partial<Sprint> = {}): Sprint => ({
  id: name,
  source: { providerId: 'jira', externalId: name, url: '' },
  projectId: 'pay',
  name,
  state,
  ...fields,
})
/**
 * Here too the id is the name, so two tickets with the same status name share one status.
 */
const status = (name: string, category: Ticket['status']['category']) => ({ id: name, name, category })
const inSprint = (name: string) => ({ sprint: { id: name, name } })
const keys = (tickets: readonly Ticket[]) => tickets.map(({ key }) => key)

test('open sprints in their order, then everything that none of them holds', () => {
  // S3 and S4 start at the same moment, so the date can't decide between them; S3 has to come
  // first although S4 is listed first.
  const startsAt = '2026-03-16T09:00:00.000Z'
  const sections = buildBacklogSections(
    [
      sampleTicket({ key: 'RUNNING', ...inSprint('S2'), status: status('Waiting', 'other') }),
      sampleTicket({ key: 'DONE-LAST-TIME', ...inSprint('S1'), status: status('Done', 'done') }),
      sampleTicket({ key: 'LEFT-OVER', ...inSprint('S1'), status: status('Doing', 'in_progress') }),
      sampleTicket({ key: 'ELSEWHERE', ...inSprint('of another project'), status: status('Done', 'done') }),
      sampleTicket({ key: 'UNPLANNED' }),
    ],
    [
      sprint('Some day', 'future'),
      sprint('S4', 'future', { startsAt }),
      sprint('S3', 'future', { startsAt }),
      sprint('S1', 'closed'),
      sprint('S2', 'active'),
    ],
  )
  // DONE-LAST-TIME is in no section, since its sprint is closed and its work is done. LEFT-OVER
  // comes from the same sprint but is unfinished, so it returns to the backlog. ELSEWHERE names a
  // sprint that isn't in the list and lands there too, even though it is done.
  expect(sections.map(({ title, tickets }) => [title, keys(tickets)])).toEqual([
    ['S2', ['RUNNING']],
    ['S3', []],
    ['S4', []],
    ['Some day', []],
    ['Backlog', ['ELSEWHERE', 'LEFT-OVER', 'UNPLANNED']],
  ])
  // RUNNING has the category "other", which no counter takes, so a section with one ticket has
  // three zeros.
  expect(sections[0]?.stats).toEqual({ todo: 0, inProgress: 0, done: 0 })
  expect(sections.at(-1)).toMatchObject({ subtitle: '3 issues', stats: { todo: 1, inProgress: 1, done: 1 } })
  // The backlog section exists even when there is nothing to put into it.
  expect(buildBacklogSections([], []).map(({ id }) => id)).toEqual(['backlog'])
})

test('ranked tickets come first, then the newest change, then the key', () => {
  const tickets = [
    sampleTicket({ key: 'B' }),
    sampleTicket({ key: 'A' }),
    sampleTicket({ key: 'NEW', updatedAt: '2026-03-02T08:00:00.000Z' }),
    sampleTicket({ key: 'SECOND', customFields: { rank: 2 } }),
    sampleTicket({ key: 'FIRST', customFields: { rank: 1 } }),
    sampleTicket({ key: 'NO-NUMBER', customFields: { rank: '0' } }),
  ]
  // The rank '0' is text, not a number, so NO-NUMBER counts as unranked; read as a number it would
  // stand first. NEW leads the unranked ones by its date, and the rest follow by key.
  expect(keys(sortBacklogTickets(tickets))).toEqual(['FIRST', 'SECOND', 'NEW', 'A', 'B', 'NO-NUMBER'])
})

test("a sprint's dates and goal, as far as there are any", () => {
  const dates = { startsAt: '2026-03-04T12:00:00.000Z', endsAt: '2026-03-18T12:00:00.000Z' }
  // The expected dates go through the same formatter, so the test doesn't depend on how the
  // machine writes dates.
  const [start, end] = [formatDate(dates.startsAt), formatDate(dates.endsAt)]
  const subtitles = [
    { ...dates, goal: 'Ship' },
    { startsAt: dates.startsAt },
    { endsAt: dates.endsAt, goal: '' },
    { goal: 'Ship' },
    {},
  ].map(fields => formatSprintSubtitle(sprint('S', 'future', fields)))
  // An empty goal leaves no separator behind, and a sprint with neither dates nor goal has no
  // subtitle at all rather than an empty one.
  expect(subtitles).toEqual([`${start} – ${end} · Ship`, `Starts ${start}`, `Ends ${end}`, 'Ship', undefined])
})

test('statuses are listed as work passes through them, and filter', () => {
  const tickets = [
    sampleTicket({ key: 'A', status: status('Accepted', 'in_progress') }),
    sampleTicket({ key: 'B', status: status('Open', 'todo') }),
    sampleTicket({ key: 'C', status: status('Closed', 'done') }),
    sampleTicket({ key: 'D', status: status('Open', 'todo') }),
    sampleTicket({ key: 'E', status: status('Blocked', 'other') }),
  ]
  // The order is that of the categories, with "other" last, and not that of the tickets. Both
  // tickets with the status Open make one option with the count 2, and in_progress becomes
  // in-progress, the spelling that the status marks use.
  expect(
    listBacklogStatusOptions(tickets).map(({ name, category, count }) => [name, category, count]),
  ).toEqual([
    ['Open', 'todo', 2],
    ['Accepted', 'in-progress', 1],
    ['Closed', 'done', 1],
    ['Blocked', 'other', 1],
  ])
  const filtered = (ids: string[], excludeDone: boolean) =>
    keys(filterTicketsByStatuses(tickets, new Set(ids), excludeDone)).join('')
  // An empty set means that no status was chosen as a filter, so everything passes.
  expect(filtered([], false)).toBe('ABCDE')
  // Only C is of the category "done"; E, with "other", stays.
  expect(filtered([], true)).toBe('ABDE')
  expect(filtered(['Open', 'Closed'], false)).toBe('BCD')
  // Both filters apply together: Open and Closed leave B, C and D, and then C drops out as done.
  expect(filtered(['Open', 'Closed'], true)).toBe('BD')
})

test('a query finds tickets by all of their text, across neighbouring fields too', () => {
  const ticket = sampleTicket({
    key: 'PAY-7',
    title: 'Refund',
    description: { format: 'markdown', body: 'Ledger answers 409' },
    labels: ['webhooks', 'Incident'],
  })
  // "7 refund" runs from the key into the title, "409 to do" from the description into the status,
  // and "webhooks incident" over two labels. Upper and lower case don't matter. The query is
  // passed as the message, so a failure tells which one it was.
  for (const query of ['7 refund', 'LEDGER', '409 to do', 'webhooks incident'])
    expect(filterBacklogTickets([ticket], query), query).toEqual([ticket])
  // The words have to follow each other as in the ticket: the key comes before the title, so
  // "refund pay" is nowhere in its text.
  expect(filterBacklogTickets([ticket], 'refund pay')).toEqual([])
  expect(filterBacklogTickets([ticket], ' ')).toEqual([ticket])
  // A blank query matches no ticket by itself, while the filter lets all of them through, so the
  // filter can't leave that case to the matcher.
  expect(ticketMatchesQuery(ticket, ' ')).toBe(false)
})

test('a row dragged to the last place that Jira tells of names no ticket behind it', () => {
  const ranked = ['A', 'B'].map((key, index) => sampleTicket({ key, customFields: { rank: index + 1 } }))
  const tickets = [...ranked, sampleTicket({ key: 'DONE' })]
  // DONE comes after B in the list but has no rank while the others do, so it isn't named as the
  // ticket behind A.
  expect(planReorder([{ tickets }], 'A', 'B')).toEqual({ move: { ticketId: 'A', afterTicketId: 'B' } })
})

// The direction decides the side: dragged down, a row lands behind the one it is dropped on;
// dragged up, before it. So A onto B ends between B and C, but C onto B between A and B.
test.each([
  { name: 'down by one', drag: 'A', onto: 'B', move: { after: 'B', before: 'C' } },
  { name: 'down to the end', drag: 'A', onto: 'D', move: { after: 'D' } },
  { name: 'up to the start', drag: 'D', onto: 'A', move: { before: 'A' } },
  { name: 'up by one', drag: 'C', onto: 'B', move: { after: 'A', before: 'B' } },
  { name: 'onto itself', drag: 'B', onto: 'B', move: undefined },
  { name: 'into another section', drag: 'A', onto: 'X', refusal: 'Drag within the same backlog section' },
  { name: 'text from outside', drag: 'hello', onto: 'A', refusal: 'Drag within the same backlog section' },
  { name: "onto another project's", drag: 'X', onto: 'WEB', refusal: 'from the same project backlog' },
])('a row dragged $name', ({ drag, onto, move, refusal }) => {
  // No ticket here has a rank, and the neighbours are named all the same. X and WEB share a
  // section but not a project, which separates the two refusals.
  const sections = [
    { tickets: ['A', 'B', 'C', 'D'].map(key => sampleTicket({ key })) },
    { tickets: [sampleTicket({ key: 'X' }), sampleTicket({ key: 'WEB', projectId: 'web' })] },
  ]
  // A row dropped onto itself gives undefined, which is neither a move nor a refusal. A neighbour
  // that doesn't exist has to be absent from the move, at the top as well as at the end.
  expect(planReorder(sections, drag, onto)).toEqual(
    refusal
      ? { refusal: expect.stringContaining(refusal) }
      : move && {
          move: {
            ticketId: drag,
            ...(move.before && { beforeTicketId: move.before }),
            ...(move.after && { afterTicketId: move.after }),
          },
        },
  )
})
