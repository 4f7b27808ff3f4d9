import type { Database } from 'better-sqlite3'
import { bufferToVector, cosineDistance, type EmbeddedEntityType, vectorToBuffer } from './vectors'
import type { VectorBackend } from './vectorTable'

export interface EmbeddingHit {
  entityType: EmbeddedEntityType
  entityId: string
  chunkIndex: number
  /** Smaller is nearer; what it measures depends on how the search was done. */
  distance: number
}

export interface EmbeddingSearch {
  /** The connection whose tickets and pages are looked at. Those of other clients lie beside them. */
  connectionId: string
  entityTypes: readonly EmbeddedEntityType[]
  limit: number
}

/** At most `limit` entities, nearest first, each with its nearest chunk. Takes a while when there are many. */
export function searchVectors(
  database: Database,
  backend: VectorBackend,
  query: Float32Array,
  search: EmbeddingSearch,
): EmbeddingHit[] {
  const { connectionId, limit } = search
  if (limit <= 0) return []
  // A record's id begins with its connection's and a colon. The next character is the semicolon, which ends the range.
  const among = [JSON.stringify(search.entityTypes), `${connectionId}:`, `${connectionId};`] as const
  const hits =
    backend === 'vector-table'
      ? nearestChunks(database, query, among, limit)
      : scoreEveryChunk(database, query, among)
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

function nearestChunks(database: Database, query: Float32Array, among: Among, limit: number): EmbeddingHit[] {
  const count = Math.min(Math.max(limit * 8, 32), 256)
  const nearest = database.prepare<unknown[], EmbeddingHit>(NEAREST_CHUNKS)
  return nearest.all(vectorToBuffer(query), count, ...among)
}

const EVERY_CHUNK = `
  SELECT entity_type AS entityType, entity_id AS entityId, chunk_index AS chunkIndex, vector ${AMONG}`

function* scoreEveryChunk(database: Database, query: Float32Array, among: Among): Generator<EmbeddingHit> {
  type Chunk = Omit<EmbeddingHit, 'distance'> & { vector: Buffer }
  const chunks = database.prepare<unknown[], Chunk>(EVERY_CHUNK)
  for (const { vector, ...chunk } of chunks.iterate(...among))
    yield { ...chunk, distance: cosineDistance(query, bufferToVector(vector)) }
}
