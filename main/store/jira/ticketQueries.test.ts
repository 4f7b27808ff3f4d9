/*
 * Checks listing, counting, finding and searching of tickets against one store that beforeAll
 * fills for all tests. The tickets differ in project, sprint, assignee, status and connection, so
 * that each filter has something to keep and something to drop. Expected results are written as
 * ticket keys. The counting test adds a status move to the shared store, so a test placed after it
 * sees that move as well.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Person } from '../../../shared/jira/jiraTickets'
import { openTestStore } from '../testing/openTestStore'
import { sampleTicket as ticket } from '../testing/sampleTickets'
import { upsertStatuses } from './jiraStatuses'
import { upsertUsers } from './jiraUsers'
import { upsertSprints } from './sprints'
import { upsertTicketStatusEvents } from './statusEvents'
import {
  countTicketsByStatusCategoryForScope,
  countTicketsForAssignee,
  countTicketsForScope,
  findTicketInScope,
  type ListTicketsOptions,
  listAttentionTicketsForScope,
  listTicketsForScope,
  searchTicketsFromDb,
} from './ticketQueries'
import type { TicketScope } from './ticketScope'
import { softDeleteMissingTicketsForProject, upsertTickets } from './tickets'

const ada: Person = { id: 'ada', displayName: 'Ada Býron' }
const bo: Person = { id: 'bo', displayName: 'Bo_Li' }
const progress = { id: 'progress', name: 'In progress', category: 'in_progress' } as const
const done = { id: 'done', name: 'Done', category: 'done' } as const
const sprint = { id: 's1', name: 'Spring' }
const body = (text: string) => ({ format: 'markdown' as const, body: text })

beforeAll(() => {
  openTestStore()
  upsertStatuses('c', 'c:project:1', [progress, done, { id: 'todo', name: 'To do', category: 'todo' }])
  upsertUsers('c', [ada, bo])
  upsertSprints('c', [
    {
      ...sprint,
      source: { providerId: 'jira', externalId: '1', url: '' },
      projectId: 'c:project:1',
      state: 'active',
    },
  ])
  // Ticket 2 names a sprint and ticket 4 a status that isn't stored. The first therefore counts as
  // backlog, and the second as 'other', whatever category the ticket itself brings along.
  upsertTickets('c', [
    ticket(1, { title: 'Refunds arrive twice', assignee: ada, status: done, sprint, priority: 'high' }),
    ticket(2, { title: 'Pay a refund once', assignee: ada, sprint: { id: 'gone', name: 'Gone' } }),
    ticket(3, { description: body('Say "thanks" - 100% sure'), assignee: bo, status: progress }),
    ticket(4, { status: { id: 'lost', name: '', category: 'done' }, assignee: ada, priority: 'highest' }),
    ticket(5, { key: 'OPS-5', projectId: 'c:project:2', labels: ['refund'], status: progress, sprint }),
    ticket(6, { title: 'A deleted refund', assignee: ada }),
  ])
  // Only ticket 6 is deleted. Ticket 5 isn't in the set either, but it belongs to project 2, which
  // this call doesn't touch.
  softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['1', '2', '3', '4']))
  // A second connection, so that a scope without a connection can be told from one that names 'c'.
  upsertTickets('d', [{ ...ticket(7), id: 'd:ticket:7' }])
})

const keys = (tickets: { key: string }[]) => tickets.map(({ key }) => key)

// The newest ticket comes first in each row. With backlogOnly, a sprint that is stored gives
// nothing, while 'gone' still finds PAY-2. The part of a name is matched without regard to case,
// even for Ý, and a blank one filters nothing, so tickets without an assignee remain.
test.each<[found: string, scope: TicketScope, options?: ListTicketsOptions]>([
  ['PAY-7 OPS-5 PAY-4 PAY-3 PAY-2 PAY-1', {}],
  ['OPS-5 PAY-4 PAY-3 PAY-2 PAY-1', { connectionId: 'c' }],
  ['PAY-4 PAY-3 PAY-2 PAY-1', { connectionId: 'c', projectId: 'c:project:1' }],
  ['OPS-5 PAY-1', { sprintId: 's1' }],
  ['PAY-1', { projectId: 'c:project:1', sprintId: 's1' }],
  ['PAY-4 PAY-3 PAY-2', { connectionId: 'c', backlogOnly: true }],
  ['PAY-2', { sprintId: 'gone', backlogOnly: true }],
  ['', { sprintId: 's1', backlogOnly: true }],
  ['OPS-5 PAY-4', { connectionId: 'c' }, { limit: 2 }],
  ['OPS-5 PAY-3', { connectionId: 'c' }, { statusCategory: 'in_progress' }],
  ['PAY-4 PAY-2 PAY-1', {}, { assigneeContains: ' ada% ' }],
  ['PAY-1', {}, { assigneeContains: 'BÝRON', statusCategory: 'done' }],
  ['PAY-7 OPS-5 PAY-4 PAY-3 PAY-2 PAY-1', {}, { assigneeContains: ' ' }],
])('lists %s', (found, scope, options) => {
  expect(keys(listTicketsForScope(scope, options)).join(' ')).toBe(found)
  // The count takes no options, so only rows without them can be compared. Splitting an empty
  // string gives one element, hence the separate 0.
  if (!options) expect(countTicketsForScope(scope)).toBe(found ? found.split(' ').length : 0)
})

test('counts by category and by person, and puts the urgent first', () => {
  // Ticket 2 is to do, 3 and 5 are in progress, 1 is done, and 4 is 'other' because its status
  // isn't stored.
  expect(countTicketsByStatusCategoryForScope({ connectionId: 'c' })).toEqual(
    new Map(Object.entries({ todo: 1, in_progress: 2, done: 1, other: 1 })),
  )
  // PAY-4 has the highest priority and PAY-1 a high one, which lists it although it is done. The
  // two in progress follow, and PAY-2 is absent.
  expect(keys(listAttentionTicketsForScope({ connectionId: 'c' }))).toEqual([
    'PAY-4',
    'PAY-1',
    'OPS-5',
    'PAY-3',
  ])
  const second = ticket(2).updatedAt
  expect(countTicketsForAssignee('c', 'ada')).toBe(3)
  expect(countTicketsForAssignee('c', 'ada', { doneOnly: true })).toBe(1)
  // Ada has tickets 1, 2 and 4. From the second's time on there are 2 and 4, up to it 1 and 2, so
  // both bounds are inclusive.
  expect(countTicketsForAssignee('c', 'ada', { since: second })).toBe(2)
  expect(countTicketsForAssignee('c', 'ada', { until: second })).toBe(2)

  const first = ticket(1).updatedAt
  // A function, because the same count is taken before and after the move is stored. At first the
  // ticket counts by its own update; once a move to done in 2024 is known, that earlier time falls
  // before the bound and the count drops to 0.
  const finished = () => countTicketsForAssignee('c', 'ada', { since: first, doneOnly: true })
  expect(finished()).toBe(1)
  upsertTicketStatusEvents([
    {
      id: 'e',
      connectionId: 'c',
      ticketId: ticket(1).id,
      historyId: '1',
      itemIndex: 0,
      toStatusId: done.id,
      toStatusCategory: 'done',
      createdAt: '2024-01-01T00:00:00.000Z',
    },
  ])
  expect(finished()).toBe(0)
})

// Surrounding spaces and the case of a key don't matter, but a ticket outside the scope or a
// deleted one isn't found.
test('finds a ticket by its id or its key, within the scope', () => {
  expect(findTicketInScope({}, ' c:ticket:3 ')?.key).toBe('PAY-3')
  expect(findTicketInScope({ connectionId: 'c' }, 'ops-5')?.key).toBe('OPS-5')
  expect(findTicketInScope({ projectId: 'c:project:1' }, 'OPS-5')).toBeUndefined()
  expect(findTicketInScope({}, 'PAY-6')).toBeUndefined()
})

// Words match by their stem, as "refunding" finds "refund", and also from within, as "efunds"
// finds "Refunds". All words are required, in whatever order. Quotes, colons and OR act as plain
// text and not as query syntax. A blank query finds nothing, whereas a lone hyphen finds every
// live ticket, since each key contains one.
test.each([
  { query: '  ', found: [] },
  { query: 'refunding', found: ['OPS-5', 'PAY-1', 'PAY-2'] },
  { query: 'once refund', found: ['PAY-2'] },
  { query: 'pay-3', found: ['PAY-3'] },
  { query: 're\0funding', found: ['OPS-5', 'PAY-1', 'PAY-2'] },
  { query: 'say "thanks', found: ['PAY-3'] },
  { query: 'title:refund OR', found: [] },
  { query: ' - ', found: ['PAY-7', 'OPS-5', 'PAY-4', 'PAY-3', 'PAY-2', 'PAY-1'] },
  { query: 'efunds ARR', found: ['PAY-1'] },
])('searches for "$query"', ({ query, found }) => {
  // The table doesn't fix an order, so both sides are sorted; the limit is checked against the
  // unsorted result, whose first ticket it must return.
  const tickets = searchTicketsFromDb({ query })
  expect(keys(tickets).sort()).toEqual([...found].sort())
  expect(searchTicketsFromDb({ query, limit: 1 })).toEqual(tickets.slice(0, 1))
})

test('a log file that was pasted into the search holds up nobody', () => {
  // One word of 60,000 characters has to end in an empty result instead of an error.
  expect(searchTicketsFromDb({ query: 'x'.repeat(60_000) })).toEqual([])
  const begun = performance.now()
  // The same word 100,000 times makes 800,000 characters, and the ticket must still be found. The
  // bound of five seconds leaves room for slow machines.
  expect(keys(searchTicketsFromDb({ query: 'refunds '.repeat(100_000) }))).toContain('PAY-1')
  expect(performance.now() - begun).toBeLessThan(5000)
})
