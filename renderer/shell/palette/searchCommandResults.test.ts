/*
 * Checks which results a query brings, how many of each kind, and in what order, without drawing
 * anything. A shared set of sources holds more tickets and documents than the limits let through,
 * so the cuts show in the counts. Two tests also pass the results through the grouping, since the
 * order on screen differs from that of the arrow keys.
 */
import { expect, test } from 'vitest'
import type { DocSummary } from '../../../shared/confluence/confluence'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { viewItems } from '../views'
import { groupCommandResults } from './groupCommandResults'
import { searchCommandResults } from './searchCommandResults'

const action = (id: string, title: string) => ({
  kind: 'action' as const,
  id,
  title,
  subtitle: 'Now',
  run: () => {},
})
const doc = (title: string): DocSummary => ({
  id: title,
  source: { providerId: 'confluence', externalId: title, url: '' },
  title,
  spaceId: 'DOCS',
  updatedAt: '2026-03-01T08:00:00.000Z',
})
/**
 * Counts from 1, so the names run from "Page 1" to "Page 9".
 */
const many = <Item>(count: number, make: (number: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index + 1))

/**
 * Nine tickets exceed both limits, 4 before typing and 8 after. All carry the label "docs", so
 * that word finds them through their text although no title holds it.
 */
const sources = {
  actions: [action('sync-jira', 'Sync Jira'), action('refresh-docs', 'Refresh Docs')],
  docs: many(9, number => doc(`Page ${number}`)),
  documentsById: {},
  tickets: many(9, number => sampleTicket({ key: `QM-${number}`, labels: ['docs'] })),
  views: viewItems.map(({ id }) => id),
}
/**
 * A kind without results is missing from the counts rather than 0, so the comparison also shows
 * that nothing else came.
 */
const kinds = (query: string, change: Partial<Parameters<typeof searchCommandResults>[0]> = {}) => {
  const counts: Record<string, number> = {}
  for (const { kind } of searchCommandResults({ ...sources, query, ...change }))
    counts[kind] = (counts[kind] ?? 0) + 1
  return counts
}

// Before typing, 14 places are filled in order: 2 actions, 7 views and 4 tickets leave 1 for
// documents; without actions 3 are left. For "DOCS" the limit is 11: the view, the action and 8
// tickets leave 1 document, and the question is added on top. An empty answer from the back end is
// still an answer, so the page does not search by itself. Where the docs view is not offered,
// documents are missing too.
test.each([
  { name: 'before anything is typed', query: ' ', found: { action: 2, view: 7, ticket: 4, doc: 1 } },
  { name: 'without an action', query: '', actions: [], found: { view: 7, ticket: 4, doc: 3 } },
  {
    name: 'the first matches, and always the question',
    query: 'DOCS',
    found: { view: 1, action: 1, ticket: 8, doc: 1, ask: 1 },
  },
  { name: 'a view that has to be asked for', query: 'brain', found: { view: 1, ask: 1 } },
  { name: 'an answer without documents', query: 'page', foundDocs: [], found: { ask: 1 } },
  {
    name: 'only what there is',
    query: '',
    views: ['board' as const],
    found: { action: 2, view: 1, ticket: 4 },
  },
])('offers $name', ({ query, found, name: _, ...change }) => {
  expect(kinds(query, change)).toEqual(found)
})

test('a key finds its own ticket first, then those that begin so', () => {
  const tickets = [
    sampleTicket({ key: 'QM-42', title: 'After QM-1' }),
    sampleTicket({ key: 'QM-12' }),
    sampleTicket({ key: 'QM-1' }),
  ]
  const found = searchCommandResults({ ...sources, tickets, docs: [], query: 'qm-1' })
  // QM-1 matches as a whole key, QM-12 by its beginning, and QM-42 only because its title mentions
  // the key, although it comes first in the input.
  expect(found.slice(0, 3).map(({ id }) => id)).toEqual(['QM-1', 'QM-12', 'QM-42'])
})

test('a thing is found by its name before what only mentions it', () => {
  // These nine alone would fill the eight places for tickets, so the two named ones, which come
  // later, appear only if names are looked at first.
  const mention = many(9, number => sampleTicket({ key: `QM-${number}`, title: `The board ${number}` }))
  const named = ['Boarding', 'Board'].map((title, index) => sampleTicket({ key: `QM-2${index}`, title }))
  const tickets = [...mention, ...named]
  const elsewhere = sampleTicket({ key: 'OPS-7', title: 'Board' })
  const docs = ['The board', 'Board rules', 'Board'].map(doc)
  const foundDocs = docs.map(each => ({ doc: each, match: 'title' as const }))
  const find = (query: string) =>
    searchCommandResults({
      ...sources,
      tickets,
      docs,
      foundDocs,
      workspaceTickets: [...tickets, elsewhere],
      query,
    })
  const results = find('board')
  expect(results.slice(0, 7).map(({ id }) => id)).toEqual([
    ...['Board', 'Board rules', 'The board'],
    ...['board', 'dashboard', 'QM-21', 'QM-20'],
  ])
  // Docs and Views each hold something called exactly "Board" and move ahead. Actions holds only
  // the question here and keeps its place before Tickets.
  expect(groupCommandResults(results).map(({ label }) => label)).toEqual([
    'Docs',
    'Views',
    'Actions',
    'Tickets',
  ])
  const ticketIds = (query: string) => find(query).flatMap(({ kind, id }) => (kind === 'ticket' ? id : []))
  // A ticket of another space needs its whole key. The beginning "ops" does not find it, and
  // neither did its title "Board" above.
  expect([ticketIds('ops-7'), ticketIds('ops')]).toEqual([['OPS-7'], []])
})

test('what a result says, and where it stands', () => {
  const status = { id: '1', name: 'In Review', category: 'in_progress' as const }
  const assignee = { id: 'ada', displayName: 'Ada' }
  const tickets = [
    sampleTicket({ key: 'QM-12', title: 'Refund', status, assignee }),
    sampleTicket({ key: 'QM-9', description: { format: 'markdown', body: 'Follows qm-12.' } }),
  ]
  // The title does not contain the query. What the back end found is kept without being matched
  // again.
  const foundDocs = [{ doc: doc('Plan'), match: 'body' as const }]
  // The spaces around the query are dropped, and case does not matter: QM-9 is found by "qm-12" in
  // its description.
  const results = searchCommandResults({ ...sources, tickets, foundDocs, query: ' QM-12 ' })
  const groups = groupCommandResults(results).map(({ label, items }) => [
    label,
    ...items.map(({ index, result }) => `${index} ${result.title} | ${result.subtitle}`),
  ])
  // The question is the last that the arrows reach, but stands with the actions.
  expect(groups).toEqual([
    ['Actions', '3 Ask: QM-12 | Send this question to the assistant'],
    ['Tickets', '0 QM-12 Refund | In Review · Ada', '1 QM-9  | To Do'],
    ['Docs', '2 Plan | DOCS · Matched body'],
  ])
})
