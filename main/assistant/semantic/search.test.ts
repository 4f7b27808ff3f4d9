/*
 * Checks the searches end to end on a small mirrored site, with a gateway and without one, and
 * then the helpers they are built from. The outer setup fills the store before each test; the
 * inner one adds a gateway and builds the index, so it relies on the tickets and the page being
 * there already. A second client's tickets lie in the same store to show that results stay within
 * the active workspace.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { Gateway } from '../../../test/gateway/gateway'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { upsertGitCommits } from '../../store/gitlab/gitCommits'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleCommit } from '../../store/testing/sampleCommit'
import { backfillEmbeddings } from './embeddingBacklog'
import { findLikelyDuplicateTickets } from './findLikelyDuplicateTickets'
import { findRelatedForTicket } from './findRelatedForTicket'
import { snippetFrom } from './foundItems'
import { reciprocalRankFusion } from './reciprocalRankFusion'
import { runSemanticSearch } from './runSemanticSearch'
import { significantTerms } from './significantTerms'
import { connect, mirrorPage, mirrorTickets } from './testing'

/**
 * Their order gives the keys: the first title becomes PAY-1, the last PAY-4.
 */
const TITLES = ['Sign-in fails on handsets', 'Print the timetable', 'Paint the pier', 'Timetable in Danish']
const keys = (found: readonly { key: string }[]) => found.map(({ key }) => key)

beforeEach(() => {
  openTestStore()
  connect('jira', 'jira')
  mirrorTickets('jira', TITLES)
  mirrorPage('jira', 'Credentials', 'How a session begins on a phone, and how authentication ends it.')
  // Another client's site has more about signing in, and nothing of it may be found.
  mirrorTickets('other', Array(60).fill('Login fails on the phone'))
})

describe('with a gateway', () => {
  let gateway: Gateway
  beforeEach(async () => {
    gateway = await openTestGateway()
    connect('openrouter', 'key', gateway)
    await backfillEmbeddings(() => {})
  })

  // Neither "login" nor "mobile" occurs in the expected ticket or page, so only the vectors can
  // lead to them.
  test('finds by meaning what shares no word', async () => {
    const { results, usedVectorIndex } = await runSemanticSearch({ query: 'login mobile', limit: 2 })
    expect(usedVectorIndex).toBe(true)
    expect(keys(results).sort()).toEqual(['Credentials', 'PAY-1'])
  })

  test('shows a page beside the ticket that it helps with, and no other client', async () => {
    const related = await findRelatedForTicket('jira:ticket:1')
    // An exact match: the snippet and the score must not be passed on.
    expect(related[0]).toEqual({
      type: 'doc',
      id: 'jira:confluence-doc:Credentials',
      key: 'Credentials',
      title: 'Credentials',
    })
    expect(related.some(({ id }) => id === 'jira:ticket:1' || id.startsWith('other'))).toBe(false)
    // The ticket exists in the store, but under a connection that isn't the active workspace's.
    expect(await findRelatedForTicket('other:ticket:1')).toEqual([])
  })

  test('goes by words when the gateway takes too long', async () => {
    // The real function is kept before the spy replaces it; calling `AbortSignal.timeout` inside
    // the mock would call the mock again. Dividing by 100 turns the wait of 10 seconds into 100
    // ms.
    const limit = AbortSignal.timeout
    vi.spyOn(AbortSignal, 'timeout').mockImplementation(ms => limit(ms / 100))
    onTestFinished(() => void vi.restoreAllMocks())
    // The index was built in the setup, so what is held up here is the query's own embedding.
    gateway.hold('POST /embeddings')
    const { results, usedVectorIndex } = await runSemanticSearch({ query: 'timetable' })
    expect(usedVectorIndex).toBe(false)
    expect(keys(results)).toContain('PAY-2')
  })

  // "Login" and "broken" don't occur in the title that is found, so the match comes from the
  // vector.
  test('knows a ticket again under other words', async () => {
    const [first] = await findLikelyDuplicateTickets({
      title: 'Login broken',
      descriptionMarkdown: 'On a phone',
    })
    expect(first).toEqual({ id: 'jira:ticket:1', key: 'PAY-1', title: TITLES[0] })
  })
})

test('words alone answer without a gateway', async () => {
  connect('gitlab', 'gitlab')
  upsertGitCommits('gitlab', [sampleCommit(1, { title: 'Timetable by the hour' })])
  const { results, usedVectorIndex } = await runSemanticSearch({ query: 'timetable' })
  expect(usedVectorIndex).toBe(false)
  // PAY-2 and PAY-4 have the word in their titles, and the commit has it in its own.
  expect(results.map(({ type }) => type).sort()).toEqual(['commit', 'ticket', 'ticket'])
  expect(keys(await findRelatedForTicket('jira:ticket:2'))).toEqual(['PAY-4'])
  // A limit of 0 is raised to 1, although three items match.
  expect(keys((await runSemanticSearch({ query: 'timetable', limit: 0 })).results)).toHaveLength(1)
  // The other client has sixty tickets with this word, and this one has none.
  expect(keys((await runSemanticSearch({ query: 'login', sources: ['tickets'] })).results)).toEqual([])
})

test('what stands in several lists comes first, then what the earlier list has', () => {
  const item = (id: string) => ({ type: 'ticket', id })
  // With k = 60, b scores 1/62 + 1/61, a and d score 1/61 each, and c scores 1/62. The tie between
  // a and d is settled by which list comes first.
  const fused = reciprocalRankFusion([[item('a'), item('b')], [item('b'), item('c')], [item('d')]])
  expect(fused.map(({ id }) => id)).toEqual(['b', 'a', 'd', 'c'])
  expect(fused[0]!.score).toBeCloseTo(1 / 62 + 1 / 61)
})

// The first title loses its stopwords, the words under four letters and the repeated "login". The
// third shows that letters beyond ASCII don't split a word. The last has five terms left and keeps
// four, so "islands" is dropped.
test.each([
  ['Add support for the new Login, login on API v2', ['login']],
  ['Make it so', []],
  ['Größe der Übertragung', ['größe', 'übertragung']],
  ['Booking, seats, prices, ferries and islands', ['booking', 'seats', 'prices', 'ferries']],
])('the terms of "%s" are %s', (title, terms) => {
  expect(significantTerms(title)).toEqual(terms)
})

test('a snippet is one line of a text', () => {
  expect(snippetFrom(' one\n\n two ')).toBe('one two')
  // The ellipsis is added to the 180 characters, not counted among them.
  expect(snippetFrom('x'.repeat(200))).toBe(`${'x'.repeat(180)}…`)
  expect(snippetFrom(' \n')).toBeUndefined()
})
