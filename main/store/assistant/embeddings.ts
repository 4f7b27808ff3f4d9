/*
 * Writes and deletes the vectors of tickets and pages, one row for each chunk. While the vector
 * table is in use, embeddings_vec holds the same vectors under the same row ids, and both tables
 * change in one transaction. When it is not, a deletion records in the preferences that the vector
 * table is behind.
 */
import { getDb, inTransaction, statement } from '../database'
import { writePreferenceRow } from '../workspaces/preferenceRows'
import { bufferToVector, type EmbeddedEntityType, vectorToBuffer } from './vectors'
import { VECTOR_TABLE_BEHIND, vectorBackend } from './vectorTable'

export interface EntityEmbeddings {
  entityType: EmbeddedEntityType
  entityId: string
  model: string
  /**
   * listPendingEmbeddingEntities compares it with the hash of the present text; if they differ,
   * the entity is due again.
   */
  textHash: string
  /** One for each chunk of the text, in order. */
  vectors: Float32Array[]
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
    // The old chunks go first, so a text that has become shorter leaves none behind. If an insert
    // fails, the transaction brings them back.
    deleteEntityEmbeddings(entity.entityType, entity.entityId)
    const mirrored = vectorBackend(getDb()) === 'vector-table'
    for (const [chunkIndex, values] of vectors.entries()) {
      const vector = vectorToBuffer(values)
      const { lastInsertRowid } = statement(INSERT_CHUNK).run({ ...entity, chunkIndex, vector, updatedAt })
      // The shared row id is what deleteEmbeddings finds both rows by. As a BigInt it is bound as
      // an integer, which the vector table wants for a row id.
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

/** Deletes embeddings by their row ids. It has to be called within a transaction. */
export function deleteEmbeddings(rowIds: readonly number[]): void {
  // All ids travel as one JSON parameter, so the statement's text stays the same for any number of
  // them.
  const rows = JSON.stringify(rowIds)
  const among = 'rowid IN (SELECT value FROM json_each(?))'
  if (vectorBackend(getDb()) === 'vector-table')
    statement(`DELETE FROM embeddings_vec WHERE ${among}`).run(rows)
  else writePreferenceRow(getDb(), VECTOR_TABLE_BEHIND, '1')
  statement(`DELETE FROM embeddings WHERE ${among}`).run(rows)
}
