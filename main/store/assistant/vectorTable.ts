import type { Database } from 'better-sqlite3'
import { load } from 'sqlite-vec'

export const EMBEDDING_DIM = 1536

/**
 * A mark in `user_preferences`, left by whoever changed embeddings while the vector table could not be kept in step.
 */
export const VECTOR_TABLE_BEHIND = 'embeddings_vec_behind'

const CREATE_TABLE = `
  CREATE VIRTUAL TABLE IF NOT EXISTS embeddings_vec USING vec0(embedding float[${EMBEDDING_DIM}])`

/** Comparing all vectors takes a second, so it is done only when the mark is there. */
const DROP_OUTDATED = `
  DELETE FROM embeddings_vec WHERE rowid NOT IN (SELECT rowid FROM embeddings);
  DELETE FROM embeddings_vec WHERE rowid IN (
    SELECT mirrored.rowid FROM embeddings_vec AS mirrored JOIN embeddings ON embeddings.rowid = mirrored.rowid
    WHERE mirrored.embedding <> embeddings.vector);
  DELETE FROM user_preferences WHERE key = '${VECTOR_TABLE_BEHIND}';`

const COPY_MISSING = `
  INSERT INTO embeddings_vec (rowid, embedding)
    SELECT rowid, vector FROM embeddings
    WHERE rowid IN (SELECT rowid FROM embeddings EXCEPT SELECT rowid FROM embeddings_vec)
      AND length(vector) = ${EMBEDDING_DIM * Float32Array.BYTES_PER_ELEMENT}`

export type VectorBackend = 'vector-table' | 'scan'

const backends = new WeakMap<Database, VectorBackend>()

export function vectorBackend(database: Database): VectorBackend {
  return backends.get(database) ?? 'scan'
}

/** Without the extension every search reads the stored vectors instead, so a failure here is none. */
export function initVectorIndex(database: Database): void {
  try {
    load(database)
    const catchUp = database.transaction(() => {
      database.exec(CREATE_TABLE)
      if (database.prepare('SELECT 1 FROM user_preferences WHERE key = ?').get(VECTOR_TABLE_BEHIND))
        database.exec(DROP_OUTDATED)
      database.exec(COPY_MISSING)
    })
    // A second copy of the application may be writing: a read that turns into a write would fail at once.
    catchUp.immediate()
    backends.set(database, 'vector-table')
  } catch {
    backends.set(database, 'scan')
  }
}
