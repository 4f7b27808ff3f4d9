import { logMain, summarizeError } from '../../log'
import { databaseFile, getDb } from '../database'
import { type EmbeddingHit, type EmbeddingSearch, searchVectors } from './searchVectors'
import { vectorBackend } from './vectorTable'
import { startVectorThread, type VectorThread } from './vectorThread'

/** The build puts it beside the application's own program. */
const PROGRAM = new URL('./vectorWorker.js', import.meta.url)

let thread: VectorThread | undefined
let isThreadOfUse = true

/**
 * At most `limit` entities, nearest first, each with its nearest chunk. A look at 20,000 vectors takes a tenth of a
 * second, in which a thread of its own lets everybody else be answered.
 */
export async function searchEmbeddings(
  query: Float32Array,
  search: EmbeddingSearch,
): Promise<EmbeddingHit[]> {
  const backend = vectorBackend(getDb())
  if (isThreadOfUse) {
    try {
      thread ??= startVectorThread(PROGRAM)
      return await thread.ask({ file: databaseFile(), backend, query, search })
    } catch (error) {
      isThreadOfUse = false
      logMain(
        'warn',
        'store.vectors',
        'Searches by meaning hold others up: they have no thread of their own',
        {
          error: summarizeError(error),
        },
      )
    }
  }
  return searchVectors(getDb(), backend, query, search)
}
