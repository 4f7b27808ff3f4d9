import { getDb, inTransaction, statement } from '../database'
import { writePreferenceRow } from '../workspaces/preferenceRows'
import { VECTOR_TABLE_BEHIND, vectorBackend } from './vectorTable'

export type EmbeddedEntityType = 'ticket' | 'doc'

export interface EntityEmbeddings {
  entityType: EmbeddedEntityType
  entityId: string
  model: string
  textHash: string
  /** One for each chunk of the text, in order. */
  vectors: Float32Array[]
}

export interface EmbeddingHit {
  entityType: EmbeddedEntityType
  entityId: string
  chunkIndex: number
  /** Smaller is nearer; what it measures depends on how the search was done. */
  distance: number
}

const FIRST_VECTOR =
  'SELECT vector FROM embeddings WHERE entity_type = ? AND entity_id = ? AND chunk_index = 0'

export function getEntityVector(entityType: EmbeddedEntityType, entityId: string): Float32Array | undefined {
  const row = statement<{ vector: Buffer }>(FIRST_VECTOR).get(entityType, entityId)
  return row && bufferToVector(row.vector)
}

const INSERT_CHUNK = `
  INSERT INTO embeddings (entity_type, entity_id, chunk_index, model, text_hash, vector, updated_at)
  VALUES (@entityType, @entityId, @chunkIndex, @model, @textHash, @vector, @updatedAt)`

export function replaceEntityEmbeddings({ vectors, ...entity }: EntityEmbeddings): void {
  const updatedAt = new Date().toISOString()
  inTransaction(() => {
    deleteEntityEmbeddings(entity.entityType, entity.entityId)
    const mirrored = vectorBackend(getDb()) === 'vector-table'
    for (const [chunkIndex, values] of vectors.entries()) {
      const vector = vectorToBuffer(values)
      const { lastInsertRowid } = statement(INSERT_CHUNK).run({ ...entity, chunkIndex, vector, updatedAt })
      if (mirrored)
        statement('INSERT INTO embeddings_vec (rowid, embedding) VALUES (?, ?)').run(
          BigInt(lastInsertRowid),
          vector,
        )
    }
  })
}

export function deleteEntityEmbeddings(entityType: EmbeddedEntityType, entityId: string): void {
  const ofEntity = 'SELECT rowid FROM embeddings WHERE entity_type = ? AND entity_id = ?'
  inTransaction(() => deleteEmbeddings(statement<number>(ofEntity).pluck().all(entityType, entityId)))
}

/** By their row ids, within a transaction. */
export function deleteEmbeddings(rowIds: readonly number[]): void {
  const rows = JSON.stringify(rowIds)
  const among = 'rowid IN (SELECT value FROM json_each(?))'
  if (vectorBackend(getDb()) === 'vector-table')
    statement(`DELETE FROM embeddings_vec WHERE ${among}`).run(rows)
  else writePreferenceRow(getDb(), VECTOR_TABLE_BEHIND, '1')
  statement(`DELETE FROM embeddings WHERE ${among}`).run(rows)
}

interface EmbeddingSearch {
  /** Whose tickets and pages are looked at; those of other clients lie beside them. */
  connectionId: string
  entityTypes: readonly EmbeddedEntityType[]
  limit: number
}

/** At most `limit` entities, nearest first, each with its nearest chunk. */
export function searchEmbeddings(query: Float32Array, search: EmbeddingSearch): EmbeddingHit[] {
  const { connectionId, limit } = search
  if (limit <= 0) return []
  // A record's id begins with its connection's and a colon. The next character is the semicolon, which ends the range.
  const among = [JSON.stringify(search.entityTypes), `${connectionId}:`, `${connectionId};`] as const
  const hits =
    vectorBackend(getDb()) === 'vector-table'
      ? nearestChunks(query, among, limit)
      : scoreEveryChunk(query, among)
  const nearest = new Map<string, EmbeddingHit>()
  for (const hit of hits) {
    const entity = `${hit.entityType}:${hit.entityId}`
    const kept = nearest.get(entity)
    if (!kept || hit.distance < kept.distance) nearest.set(entity, hit)
  }
  return [...nearest.values()].sort((a, b) => a.distance - b.distance).slice(0, limit)
}

type Among = readonly [entityTypes: string, from: string, to: string]

const AMONG = `
  FROM embeddings WHERE entity_type IN (SELECT value FROM json_each(?)) AND entity_id >= ? AND entity_id < ?`

/** An entity has several chunks, so more of them are taken than entities are wanted. */
const NEAREST_CHUNKS = `
  WITH near AS MATERIALIZED (
    SELECT rowid, distance FROM embeddings_vec
    WHERE embedding MATCH ? AND k = ? AND rowid IN (SELECT rowid ${AMONG}))
  SELECT entity_type AS entityType, entity_id AS entityId, chunk_index AS chunkIndex, distance
  FROM near JOIN embeddings ON embeddings.rowid = near.rowid
  ORDER BY distance`

function nearestChunks(query: Float32Array, among: Among, limit: number): EmbeddingHit[] {
  const count = Math.min(Math.max(limit * 8, 32), 256)
  return statement<EmbeddingHit>(NEAREST_CHUNKS).all(vectorToBuffer(query), count, ...among)
}

const EVERY_CHUNK = `
  SELECT entity_type AS entityType, entity_id AS entityId, chunk_index AS chunkIndex, vector ${AMONG}`

function* scoreEveryChunk(query: Float32Array, among: Among): Generator<EmbeddingHit> {
  const chunks = statement<Omit<EmbeddingHit, 'distance'> & { vector: Buffer }>(EVERY_CHUNK)
  for (const { vector, ...chunk } of chunks.iterate(...among))
    yield { ...chunk, distance: cosineDistance(query, bufferToVector(vector)) }
}

/** From 0 (same direction) to 2; vectors of unequal length are compared as far as both go. */
export function cosineDistance(a: Float32Array, b: Float32Array): number {
  let product = 0
  let squaresOfA = 0
  let squaresOfB = 0
  for (let i = Math.min(a.length, b.length) - 1; i >= 0; i--) {
    const x = a[i]!
    const y = b[i]!
    product += x * y
    squaresOfA += x * x
    squaresOfB += y * y
  }
  const lengths = Math.sqrt(squaresOfA) * Math.sqrt(squaresOfB)
  return lengths === 0 ? 1 : 1 - product / lengths
}

/** Both share the vector's memory. Its numbers lie there as they are stored, in little-endian order. */
export function vectorToBuffer(vector: Float32Array): Buffer {
  return Buffer.from(vector.buffer, vector.byteOffset, vector.byteLength)
}

export function bufferToVector(bytes: Buffer): Float32Array {
  // A small buffer may lie where no number can start.
  const { buffer, byteOffset } = bytes.byteOffset % 4 ? Uint8Array.from(bytes) : bytes
  return new Float32Array(buffer, byteOffset, bytes.length / 4)
}
