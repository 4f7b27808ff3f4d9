/*
 * Tests how vectors are stored, searched and cleaned up. A shared group runs once with the vector
 * table of sqlite-vec and once with the plain scan, which is brought about by making the extension
 * fail to load. Vectors are built from axes, so that their order by distance can be told from the
 * numbers. The tests after that group cover a replacement that fails, the vector table catching up
 * after a start without the extension, and the distance function itself.
 */
import { load } from 'sqlite-vec'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { upsertConnectionToDb } from '../connections/connections'
import { getDb } from '../database'
import { openTestStore, reopenTestStore } from '../testing/openTestStore'
import { deleteForgottenEmbeddings } from './deleteForgottenEmbeddings'
import { getEntityVector, replaceEntityEmbeddings } from './embeddings'
import { type EmbeddingSearch, searchVectors } from './searchVectors'
import { cosineDistance } from './vectors'
import { EMBEDDING_DIM, vectorBackend } from './vectorTable'

/** A unit vector that points along the given axis, leaning a little to the next. */
function towards(axis: number, lean = 0): Float32Array {
  // Both parts together have length 1: a lean of 0.6 gives 0.8 and 0.6. The cosine with the bare
  // axis is the first part, so a smaller lean is nearer. With a lean the axis cannot be the last,
  // since a typed array drops a write past its end.
  const vector = new Float32Array(EMBEDDING_DIM)
  vector[axis] = Math.sqrt(1 - lean * lean)
  vector[axis + 1] = lean
  return vector
}

function embed(name: string, vectors: Float32Array[], entityType: 'ticket' | 'doc' = 'ticket') {
  // A record's id begins with its connection's id and a colon, on which the clean-up relies.
  const entityId = `jira:${name}`
  replaceEntityEmbeddings({ entityType, entityId, model: 'small', textHash: `hash of ${name}`, vectors })
}

const everything = { connectionId: 'jira', entityTypes: ['ticket', 'doc'] as const, limit: 10 }
const found = (query: Float32Array, options: Partial<EmbeddingSearch> = {}) =>
  searchVectors(getDb(), vectorBackend(getDb()), query, { ...everything, ...options }).map(
    ({ entityId, chunkIndex }) => `${entityId.replace('jira:', '')}#${chunkIndex}`,
  )
const mirroredRows = () => getDb().prepare('SELECT count(*) FROM embeddings_vec').pluck().get()

// Vitest hoists this above the imports, so the store gets the mocked load as well. It runs the
// real one unless a test says otherwise.
vi.mock('sqlite-vec', async original => ({ load: vi.fn((await original<{ load: typeof load }>()).load) }))

function reopenWithoutExtension(): void {
  // Only the next call fails; a later reopening gets the real extension again.
  vi.mocked(load).mockImplementationOnce(() => {
    throw new Error('No such file')
  })
  reopenTestStore()
}

describe.each(['vector-table', 'scan'] as const)('with the back end %s', backend => {
  beforeEach(() => {
    openTestStore()
    if (backend === 'scan') reopenWithoutExtension()
    // Without this check, a failed set-up could run both groups on the same back end unnoticed.
    expect(vectorBackend(getDb())).toBe(backend)
  })

  test('finds each entity once, nearest first, with its nearest chunk', () => {
    // The nearest chunk of T-1 is its second, with a lean of 0.1. Ordered by lean, D-1 has 0, T-1
    // has 0.1 and T-2 has 0.3.
    embed('T-1', [towards(0, 0.5), towards(0, 0.1), towards(7)])
    embed('T-2', [towards(0, 0.3)])
    embed('D-1', [towards(0)], 'doc')
    expect(found(towards(0)).slice(0, 3)).toEqual(['D-1#0', 'T-1#1', 'T-2#0'])
    expect(found(towards(0), { entityTypes: ['ticket'], limit: 1 })).toEqual(['T-1#1'])
    expect(found(towards(0), { entityTypes: [] })).toEqual([])
  })

  test('finds what a small client has beside a large one', () => {
    embed('T-1', [towards(0, 0.9)])
    // All 300 are nearer than T-1, whose cosine is about 0.44, so a short list taken before the
    // connection is looked at would leave no room for it. The id 'jira2' also begins with 'jira',
    // so the colon has to count.
    for (let index = 0; index < 300; index++)
      replaceEntityEmbeddings({
        entityType: 'ticket',
        entityId: `jira2:T-${index}`,
        model: 'small',
        textHash: '',
        vectors: [towards(0)],
      })
    expect(found(towards(0))).toEqual(['T-1#0'])
  })

  test('forgets what belongs to no connection', async () => {
    for (const id of ['jira', 'jira-2'])
      upsertConnectionToDb({
        id,
        quartzmillWorkspaceId: id,
        providerId: 'jira',
        displayName: 'Jira',
        status: 'connected',
      })
    // By order of characters, 'a:T' lies before both stored connections, 'jira-3:T' and 'jira2:T'
    // lie between 'jira-2:' and 'jira:', and 'z:T' lies behind them. So each gap is tried.
    for (const entityId of ['a:T', 'jira:T', 'jira-2:T', 'jira-3:T', 'jira2:T', 'z:T'])
      for (const entityType of ['ticket', 'doc'] as const)
        replaceEntityEmbeddings({ entityType, entityId, model: '', textHash: '', vectors: [towards(0)] })
    await deleteForgottenEmbeddings()
    const left = getDb().prepare('SELECT DISTINCT entity_id FROM embeddings ORDER BY 1').pluck().all()
    expect(left).toEqual(['jira-2:T', 'jira:T'])
    reopenTestStore()
    // Two entities are left, each as a ticket and as a page, which makes four rows.
    expect(mirroredRows()).toBe(4)
  })

  test('replaces all chunks of an entity', () => {
    // Three chunks give way to two, so the old third one must go as well.
    embed('T-1', [towards(0), towards(1), towards(2)])
    embed('T-1', [towards(3), towards(4)])
    expect(found(towards(4))).toEqual(['T-1#1'])
    expect(getDb().prepare('SELECT chunk_index FROM embeddings').pluck().all()).toEqual([0, 1])
    expect(getEntityVector('ticket', 'jira:T-1')).toEqual(towards(3))
  })
})

test('a vector of another length leaves what was there', () => {
  openTestStore()
  embed('T-1', [towards(0)])
  // The old rows are deleted before the insert fails, so the first vector is there afterwards only
  // because the transaction is rolled back.
  expect(() => embed('T-1', [new Float32Array(1000)])).toThrow()
  expect(getEntityVector('ticket', 'jira:T-1')).toEqual(towards(0))
})

test('catches up with what a start without the extension changed', () => {
  openTestStore()
  embed('kept', [towards(0)])
  embed('changed', [towards(2)])
  embed('shorter', [towards(4), towards(6)])
  reopenWithoutExtension()
  // While the extension is away, one entity loses a chunk, one gets another vector and one is new,
  // with a length that the vector table does not take. The scan's store accepts all three.
  embed('shorter', [towards(10)])
  embed('changed', [towards(8)])
  embed('odd', [new Float32Array(1000)])
  reopenTestStore()
  expect(found(towards(8))[0]).toBe('changed#0')
  expect(found(towards(10))[0]).toBe('shorter#0')
  // One row each for 'kept', 'changed' and 'shorter'; 'odd' stays out of the vector table.
  expect(mirroredRows()).toBe(3)
  expect(getDb().prepare(`SELECT key FROM user_preferences WHERE key LIKE 'embeddings%'`).all()).toEqual([])
})

// Length does not matter, only direction. A vector of zeros has no direction and counts as 1, like
// a right angle.
test.each([
  { a: [1, 0], b: [2, 0], distance: 0 },
  { a: [1, 0], b: [-1, 0], distance: 2 },
  { a: [0, 0], b: [1, 1], distance: 1 },
  { a: [1, 0, 5], b: [0, 1], distance: 1 },
])('the distance of $a and $b is $distance', ({ a, b, distance }) => {
  expect(cosineDistance(Float32Array.from(a), Float32Array.from(b))).toBeCloseTo(distance)
})
