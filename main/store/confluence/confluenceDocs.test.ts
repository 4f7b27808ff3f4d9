/*
 * Runs the store of Confluence pages, their search and their spaces against a test database that
 * is opened anew before each test. Small builders make pages from a number, which sets id, title
 * and date, so that expected lists can be read as numbers. Much here turns on three states of a
 * body: never stored, stored but empty, and stored with text.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import { checkTestStore, openTestStore } from '../testing/openTestStore'
import {
  clearConfluenceDocBodies,
  getConfluenceDocumentFromDb,
  getConfluenceSearchCoverage,
  listConfluenceDocBodyStates,
  listConfluenceDocsFromDb,
  listConfluenceDocsMissingBodies,
  listConfluenceDocumentsFromDb,
  listNewestDocsOfEachSpace,
  upsertConfluenceDocs,
  upsertConfluenceDocument,
} from './confluenceDocs'
import { searchConfluenceDocsFromDb } from './confluenceSearch'
import { listConfluenceSpacesFromDb, upsertConfluenceSpaces } from './confluenceSpaces'

/**
 * Numbers from 1 to 9 give a two-digit day, so a higher number is a newer page: 3 becomes
 * 2025-03-03. From 10 on, the caller has to bring its own `updatedAt`.
 */
const summary = (number: number, changes: Partial<DocSummary> = {}): DocSummary => ({
  id: `c:confluence-doc:${number}`,
  source: {
    providerId: 'confluence',
    externalId: String(number),
    url: `https://team.example/wiki/${number}`,
  },
  title: `Page ${number}`,
  spaceId: 'PAY',
  updatedAt: `2025-03-0${number}T09:00:00.000Z`,
  ...changes,
})
const page = (number: number, body: string, changes: Partial<DocSummary> = {}): ConfluenceDocument => ({
  ...summary(number, changes),
  body: { format: 'markdown', body },
  version: 4,
})
const ids = (docs: DocSummary[]) => docs.map(({ source }) => Number(source.externalId))

beforeEach(() => void openTestStore())

test('keeps a cached body when only the summary is refreshed', () => {
  upsertConfluenceDocs('c', [summary(1), summary(2), summary(3)])
  upsertConfluenceDocument('c', page(1, 'Refund rules'))
  upsertConfluenceDocument('c', page(2, ''))
  // The new date also makes page 1 the newest, which puts it ahead of 3 and 2 in the lists below.
  upsertConfluenceDocs('c', [summary(1, { title: 'Renamed', updatedAt: '2025-03-09' })])

  const renamed = { ...page(1, 'Refund rules'), title: 'Renamed', updatedAt: '2025-03-09', bodyCached: true }
  expect(getConfluenceDocumentFromDb('c:confluence-doc:1')).toStrictEqual(renamed)
  // The limit of 2 cuts off page 2, the oldest. Page 3 has no stored body, so its null columns are
  // read as an empty text and version 0.
  expect(listConfluenceDocumentsFromDb('c', 2)).toStrictEqual([
    renamed,
    { ...page(3, ''), version: 0, bodyCached: false },
  ])
  // `bodyCached` asks for a text longer than zero bytes, so the empty body of page 2 counts as not
  // cached.
  expect(listConfluenceDocsFromDb()).toStrictEqual([
    summary(1, { title: 'Renamed', updatedAt: '2025-03-09', bodyCached: true }),
    summary(3, { bodyCached: false }),
    summary(2, { bodyCached: false }),
  ])

  // Here the empty body does count: page 2 has been fetched and isn't asked for again. The same
  // test for null gives the 2 bodies of the coverage.
  expect(ids(listConfluenceDocsMissingBodies('c', 25))).toEqual([3])
  expect(getConfluenceSearchCoverage('c')).toEqual({ totalDocs: 3, bodiesIndexed: 2 })
  expect(getConfluenceSearchCoverage('d')).toEqual({ totalDocs: 0, bodiesIndexed: 0 })
  expect(listConfluenceDocBodyStates([summary(2).id, summary(3).id, 'nowhere'])).toEqual(
    new Map([
      [summary(2).id, { updatedAt: summary(2).updatedAt, hasBody: true }],
      [summary(3).id, { updatedAt: summary(3).updatedAt, hasBody: false }],
    ]),
  )

  // The count is that of rows matched, not of texts lost: page 3 had none and is included.
  expect(clearConfluenceDocBodies('c')).toBe(3)
  expect(getConfluenceDocumentFromDb('c:confluence-doc:1')).toMatchObject({ body: { body: '' }, version: 4 })
  expect(searchConfluenceDocsFromDb('c', 'rules')).toEqual([])
  checkTestStore()
})

test('a busy space leaves the others their newest pages', () => {
  // The dates run from 2026-01-10 to 2026-01-39. They are compared as text, so days past 31 still
  // sort in order.
  const busy = Array.from({ length: 30 }, (_, index) =>
    summary(index + 10, { spaceId: 'BUSY', updatedAt: `2026-01-${10 + index}` }),
  )
  upsertConfluenceDocs('c', [summary(1), ...busy])
  upsertConfluenceDocs('d', [summary(2)])
  const listed = ids(listNewestDocsOfEachSpace('c'))
  // 25 of the 30 busy pages, from 39 downwards, and then page 1, which is older than all of them
  // and would fall outside a plain list of the newest 25.
  expect([listed.length, listed[0], listed.at(-1)]).toEqual([26, 39, 1])
})

// For "rules refund", neither title nor space holds the query as it stands and page 1 has no body,
// so the title is named. "rains" is only part of a word and is found by the search for contained
// text.
test.each([
  { query: 'refund rules', found: [[1, 'title']] },
  { query: 'rules refund', found: [[1, 'title']] },
  { query: 'ops', found: [[2, 'space']] },
  { query: 'late trains', found: [[2, 'body']] },
  { query: 'rains', found: [[2, 'body']] },
  { query: ' ', found: [] },
])('says where "$query" was found', ({ query, found }) => {
  upsertConfluenceDocs('c', [summary(1, { title: 'Refund rules' })])
  upsertConfluenceDocument('c', page(2, 'Trains that are late', { spaceId: 'OPS' }))
  const results = searchConfluenceDocsFromDb('c', query)
  expect(results.map(({ doc, match }) => [Number(doc.source.externalId), match])).toEqual(found)
  expect(searchConfluenceDocsFromDb('d', query)).toEqual([])
  expect(searchConfluenceDocsFromDb(undefined, query)).toEqual(results)
})

// Twenty mentions in the others, and a long body without the word in page 1, weigh against page 1
// in a ranking by words. The exact title has to outdo that, even with a limit of 1.
test('finds a page by its name before those that only hold the words, and within a space', () => {
  const mentions = 'Release. '.repeat(20)
  for (const number of [2, 3]) upsertConfluenceDocument('c', page(number, mentions, { spaceId: 'OPS' }))
  upsertConfluenceDocument(
    'c',
    page(1, 'Steps of all kinds. '.repeat(90), { title: 'Release', spaceId: 'ENG' }),
  )
  const find = (limit: number, spaceId?: string) =>
    ids(searchConfluenceDocsFromDb('c', 'release', limit, spaceId).map(({ doc }) => doc))
  expect([find(1), find(1, 'ENG'), find(9, 'OPS').length]).toEqual([[1], [1], 2])
})

test("lists spaces under Confluence's own ids", () => {
  upsertConfluenceSpaces('c', [
    { id: '9', key: 'WEB', name: 'Web' },
    { id: '8', key: 'PAY', name: 'Pay' },
  ])
  // Same id, new key: the row is updated, not added. The list is sorted by key, so the space moves
  // ahead of PAY.
  upsertConfluenceSpaces('c', [{ id: '9', key: 'APP', name: 'App' }])
  expect(listConfluenceSpacesFromDb('c')).toEqual([
    { id: '9', key: 'APP', name: 'App' },
    { id: '8', key: 'PAY', name: 'Pay' },
  ])
})
