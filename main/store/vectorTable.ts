/*
 * Loads the vector extension into a database handle, creates its table there, and remembers for
 * each handle whether that worked.
 */
import type { Database } from 'better-sqlite3'
import { load } from 'sqlite-vec'

export const EMBEDDING_DIM = 1536

const backends = new WeakMap<Database, 'vector-table'>()

/** Without the extension a search reads every stored vector instead. */
export function vectorBackend(database: Database): 'vector-table' | 'scan' {
  return backends.get(database) ?? 'scan'
}

export function initVectorIndex(database: Database): void {
  try {
    load(database)
    database.exec(
      `CREATE VIRTUAL TABLE IF NOT EXISTS embeddings_vec USING vec0(embedding float[${EMBEDDING_DIM}])`,
    )
    // Reached only when both steps above went through; a throw in either leaves the handle on
    // 'scan'.
    backends.set(database, 'vector-table')
  } catch {}
}
