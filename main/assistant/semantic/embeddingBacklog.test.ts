/*
 * Runs the embedding pipeline against a test store and a test gateway, from cutting texts into
 * chunks to the drains that run in the background. Tests mirror tickets or pages into the store,
 * start a build or a drain, then compare the requests that the gateway got with the rows that were
 * stored. The expected numbers rest on three limits of the code: 4000 characters for a chunk, 16
 * texts for a request and 300 entities for a drain. Background drains aren't awaited by their
 * caller, so their tests poll the store.
 */
import { beforeEach, expect, test } from 'vitest'
import { openrouterRequests } from '../../../shared/assistant/openrouter'
import type { LongTaskProgress } from '../../../shared/sync/longTasks'
import type { Gateway } from '../../../test/gateway/gateway'
import { errorBody } from '../../../test/gateway/gatewayRefusal'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { ask } from '../../shell/testing'
import { getEntityVector } from '../../store/assistant/embeddings'
import { getDb } from '../../store/database'
import { openTestStore } from '../../store/testing/openTestStore'
import { inWorkspace } from '../../store/workspaces/workspaceContext'
import { createWorkspaceInDb } from '../../store/workspaces/workspaces'
import { chunkTextForEmbedding } from './chunkText'
import { backfillEmbeddings, drainEmbeddingBacklog } from './embeddingBacklog'
import { scheduleEmbeddingDrain } from './scheduleEmbeddingDrain'
import { connect, mirrorPage, mirrorTickets } from './testing'

const EMBEDDINGS = 'POST /embeddings'
/**
 * One entry for each request, holding the texts sent in it: the outer length counts requests, the
 * inner ones show how texts were batched.
 */
const inputs = (gateway: Gateway) => gateway.asked(EMBEDDINGS).map(({ body }) => body.input as string[])
const count = (table: string) => getDb().prepare(`SELECT count(*) FROM ${table}`).pluck().get()
const titles = (length: number) => Array.from({ length }, (_, place) => `Number ${place + 1}`)

async function openWorkspace(): Promise<Gateway> {
  const gateway = await openTestGateway()
  connect('openrouter', 'key', gateway)
  connect('jira', 'jira')
  return gateway
}

// `void` keeps the store's return value from Vitest, which would run a returned function as a
// cleanup.
beforeEach(() => void openTestStore())

// The third case fits exactly: 2000 + 2 for the blank line + 1998 = 4000. In the fourth, a cut at
// 4000 would split the ship's surrogate pair, so the first piece ends at 3999 and the other 12
// units follow. The fifth would give ten chunks and keeps six.
test.each([
  { text: 'x'.repeat(9000), lengths: [4000, 4000, 1000] },
  { text: `${'a'.repeat(2500)}\n\n\n${'b'.repeat(1600)}`, lengths: [2500, 1600] },
  { text: `${'a'.repeat(2000)}\n\n${'b'.repeat(1998)}`, lengths: [4000] },
  { text: `${'a'.repeat(3999)}🚢${'b'.repeat(10)}`, lengths: [3999, 12] },
  { text: 'x'.repeat(40_000), lengths: [4000, 4000, 4000, 4000, 4000, 4000] },
  { text: ' \n\n ', lengths: [] },
])('cuts a text into chunks of $lengths', ({ text, lengths }) => {
  expect(chunkTextForEmbedding(text).map(chunk => chunk.length)).toEqual(lengths)
})

test('a whole build tells how far it is, and a second one that nothing is left', async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', titles(24))
  mirrorPage('jira', 'On call', 'Who answers at night')
  const told: LongTaskProgress[] = []
  const build = () => backfillEmbeddings(progress => told.push(progress))
  expect(await build()).toEqual({ embedded: 25, failed: 0, skipped: false })
  expect(told.map(({ message, current, percent }) => [message, current, percent])).toEqual([
    ['Embedding 25 tickets and docs…', 0, 0],
    ['Embedding tickets and docs (10 of 25)…', 10, 40],
    ['Embedding tickets and docs (20 of 25)…', 20, 80],
    ['Embedding tickets and docs (25 of 25)…', 25, 100],
    ['Semantic index ready — embedded 25 items.', 25, 100],
  ])
  expect([count('embeddings'), count('embeddings_vec')]).toEqual([25, 25])
  // Each text here is a single chunk, so 25 entities fill one request of 16 and leave 9 for the
  // second.
  expect(inputs(gateway).map(texts => texts.length)).toEqual([16, 9])
  expect(inputs(gateway)[1]!.at(-1)).toBe('On call\n\nWho answers at night')

  // Empties the array in place, because `build` goes on pushing into this same one.
  told.length = 0
  await build()
  expect(told).toMatchObject([{ message: 'Semantic index is up to date.', phase: 'complete', percent: 100 }])
  // A new title changes the text to be embedded, so this one ticket is pending again while the
  // other 24 stay as they are.
  getDb().exec(`UPDATE tickets SET title = 'Renamed' WHERE key = 'PAY-3'`)
  expect(await drainEmbeddingBacklog()).toMatchObject({ embedded: 1 })
})

// With 301 tickets the backlog is one larger than what a drain takes, which shows that a build has
// no such limit.
test('a whole build leaves nothing for later', async () => {
  await openWorkspace()
  mirrorTickets('jira', titles(301))
  expect(await backfillEmbeddings(() => {})).toMatchObject({ embedded: 301 })
})

// Each ticket reaches the cap of six chunks. Two make 12, and a third would make 18, more than the
// 16 of a request, so it goes into the next one whole.
test('keeps all texts of an entity in one request', async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', titles(3), 'x'.repeat(23_000))
  await drainEmbeddingBacklog()
  expect(inputs(gateway).map(texts => texts.length)).toEqual([12, 6])
  expect([count('embeddings'), count('embeddings_vec')]).toEqual([18, 18])
})

test('passes over what the gateway refuses, and embeds the rest', async () => {
  const gateway = await openWorkspace()
  // The `$` matters: without it the pattern would also match "Number 20".
  gateway.moderated = /Number 2$/
  mirrorTickets('jira', titles(20))
  // The refused ticket spoils the first group of 16, whose tickets are then sent singly: 15 get
  // through, and the second group adds 4.
  expect(await drainEmbeddingBacklog()).toEqual({ embedded: 19, failed: 1, skipped: false })
  gateway.moderated = undefined
  // A refused text stays pending, so the next build embeds it once the gateway accepts it.
  expect(await backfillEmbeddings(() => {})).toMatchObject({ embedded: 1, failed: 0 })
})

// A 401 isn't taken as a refusal of one text, so nothing is sent singly and the third group is
// never tried. The first 16 stay stored, and the other 24 count as failed.
test('stops where the gateway does, and says so', async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', titles(40))
  let requests = 0
  gateway.on(EMBEDDINGS, (_, answer) =>
    ++requests === 2 ? { status: 401, body: errorBody(401, 'User not found.') } : answer(),
  )
  const told: LongTaskProgress[] = []
  expect(await backfillEmbeddings(progress => told.push(progress))).toMatchObject({
    embedded: 16,
    failed: 24,
  })
  expect(told.at(-1)).toMatchObject({
    phase: 'error',
    message: 'Embedded 16 items; 24 failed and will retry after the next sync.',
  })
  expect(requests).toBe(2)
})

test("never sends another client's texts", async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', ['Ours'])
  mirrorTickets('other', ['Theirs'])
  mirrorPage('other', 'Their page', 'Secret')
  await backfillEmbeddings(() => {})
  expect(inputs(gateway)).toEqual([['PAY-1 Ours']])
  expect(getEntityVector('ticket', 'other:ticket:1')).toBeUndefined()
})

// Each call replaces the timer that the one before it has set, so three calls within 30 ms end in
// one drain and one request.
test('embeds once after several syncs', async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', titles(2))
  for (let sync = 0; sync < 3; sync++) scheduleEmbeddingDrain(30)
  await expect.poll(() => count('embeddings')).toBe(2)
  expect(inputs(gateway)).toHaveLength(1)
})

test("embeds while another client's gateway keeps its texts waiting", async () => {
  const gateway = await openWorkspace()
  mirrorTickets('jira', ['Slow'])
  const slow = gateway.hold(({ body }) => JSON.stringify(body).includes('Slow'))
  scheduleEmbeddingDrain(0)
  await slow.arrived

  // Work in this callback belongs to the second workspace, and the drain scheduled here has a
  // timer and a running mark of its own.
  inWorkspace(createWorkspaceInDb(getDb(), 'Other client').id, () => {
    connect('openrouter', 'other key', gateway)
    connect('jira', 'other')
    mirrorTickets('other', ['Quick'])
    scheduleEmbeddingDrain(0)
  })
  await expect.poll(() => getEntityVector('ticket', 'other:ticket:1')).toBeDefined()
  // Checked before the release: the quick client's vector is there although the slow request is
  // still open.
  expect(getEntityVector('ticket', 'jira:ticket:1')).toBeUndefined()
  slow.release()
  await expect.poll(() => getEntityVector('ticket', 'jira:ticket:1')).toBeDefined()
})

// Without a key nothing is embedded and the tickets stay pending. Connecting through the request
// is enough to have them embedded, with no new sync.
test('embeds what was synced before there was a gateway', async () => {
  const gateway = await openTestGateway()
  connect('jira', 'jira')
  mirrorTickets('jira', titles(2))
  await ask(openrouterRequests.openrouterConnect, { apiKey: gateway.apiKey })
  await expect.poll(() => count('embeddings')).toBe(2)
})
