import { parentPort } from 'node:worker_threads'
import Database from 'better-sqlite3'
import { load } from 'sqlite-vec'
import { summarizeError } from '../../log'
import { type EmbeddingHit, type EmbeddingSearch, searchVectors } from './searchVectors'
import type { VectorBackend } from './vectorTable'

export interface VectorQuestion {
  file: string
  backend: VectorBackend
  query: Float32Array
  search: EmbeddingSearch
}

export type VectorAnswer = { hits: EmbeddingHit[] } | { failure: string }

/**
 * Opens the file for one question and closes it again, so that it can be deleted, and its log ends with the
 * application.
 */
function answer({ file, backend, query, search }: VectorQuestion): EmbeddingHit[] {
  const database = new Database(file, { readonly: true, timeout: 10_000 })
  try {
    database.pragma('cache_size = -8000')
    if (backend === 'vector-table') load(database)
    return searchVectors(database, backend, query, search)
  } finally {
    database.close()
  }
}

/** The program of a thread that the back end starts beside its own: whoever else asks it something needn't wait. */
parentPort?.on('message', (question: VectorQuestion) => {
  const tell = (reply: VectorAnswer) => parentPort?.postMessage(reply)
  try {
    tell({ hits: answer(question) })
  } catch (error) {
    tell({ failure: summarizeError(error) })
  }
})
