/*
 * Fixes the weights and the tie-breaking of the ranking with exact scores, so changing a weight or
 * the way words are split shows up here as a different number.
 */
import { expect, test } from 'vitest'
import type { Ticket } from '../jira/jiraTickets'
import type { DocSummary } from './confluence'
import { rankDocsForTicket } from './rankDocsForTicket'

const markdown = (body: string) => ({ format: 'markdown' as const, body })
/**
 * The cast allows a summary with just the three fields that the ranking reads.
 */
const doc = (id: string, title: string, spaceId = 'ENG') => ({ id, title, spaceId }) as DocSummary
const document = (summary: DocSummary, body: string) => ({
  [summary.id]: { ...summary, body: markdown(body), version: 1 },
})

const ticket = {
  key: 'QM-7',
  labels: ['search'],
  title: 'Improve search ranking',
  description: markdown('The ranking of search results ignores titles.'),
} as Ticket

/**
 * Passing undefined as the ticket would bring in the default one, which is why the last test calls
 * the ranking directly.
 */
function scores(docs: DocSummary[], documentsById = {}, ranked: Ticket | undefined = ticket) {
  return rankDocsForTicket({ docs, documentsById, ticket: ranked }).map(({ doc, score }) => [doc.id, score])
}

test('documents that share more with the ticket come first, equal ones keep their order', () => {
  const design = doc('design', 'Search ranking design (QM-7)')
  const bodies = document(design, 'Notes on search ranking for QM-7: titles weigh more.')
  const docs = [doc('x', 'Holidays'), doc('y', 'Offices'), doc('old', 'Search ranking design'), design]
  // The 171 is made up of 120 for the key (80 in the title, 40 in the body), 22 for the label, 22
  // for "search" and "ranking" from the ticket's title, and 7 for words of its description.
  expect(scores(docs, bodies)).toEqual([
    ['design', 171],
    ['old', 36],
    ['x', 0],
    ['y', 0],
  ])
})

test.each<{ name: string; ticket: Partial<Ticket>; title: string; score: number }>([
  { name: 'a key at the start of another', ticket: { key: 'QM-1' }, title: 'QM-12', score: 80 },
  {
    name: 'short words never, repeated ones once',
    ticket: { title: 'Go on now now' },
    title: 'Go now',
    score: 8,
  },
  { name: 'words of every script', ticket: { title: 'Größe' }, title: 'Die Größe', score: 8 },
  {
    name: 'the first 40 words of a description',
    ticket: {
      description: markdown(`${Array.from({ length: 39 }, (_, n) => `word${n}`).join(' ')} last over`),
    },
    title: 'last over',
    score: 2,
  },
])('counts $name', ({ ticket: some, title, score }) => {
  // Everything but the tested field is emptied, so the score has one source. The key stays, since
  // an empty one would be found in every title and add 80.
  const bare = { ...ticket, key: 'QM-7', labels: [], title: '', description: markdown(''), ...some }
  expect(scores([doc('a', title)], {}, bare)).toEqual([['a', score]])
})

test('without a ticket every document is listed as it came', () => {
  const docs = [doc('a', 'Search'), doc('b', 'QM-7')]
  expect(rankDocsForTicket({ docs, documentsById: {}, ticket: undefined })).toEqual([
    { doc: docs[0], score: 0 },
    { doc: docs[1], score: 0 },
  ])
})
