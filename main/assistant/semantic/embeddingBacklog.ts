/*
 * Finds the tickets and docs whose embeddings are due and hands them to `embedEntities`, in one of
 * two ways. A drain takes a limited share and quietly skips when there is no gateway key; a build
 * takes everything, reports its progress and throws without a key. Both read the pending list
 * through the same function, which keeps them to the active workspace's Jira connection, so they
 * must run inside the workspace they are meant for.
 */
import type { EmbeddingsBackfillResult } from '../../../shared/assistant/semantic'
import {
  buildLongTaskProgress,
  type LongTaskProgress,
  longTaskIds,
  longTaskTitles,
} from '../../../shared/sync/longTasks'
import { findGatewayKey } from '../../gateway/gatewayKey'
import { type EmbeddingEntity, listPendingEmbeddingEntities } from '../../store/assistant/embeddingTexts'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { DEFAULT_EMBEDDING_MODEL, embedEntities } from './embedEntities'

const DRAIN_ENTITY_LIMIT = 300
const PROGRESS_STEP = 10

/** Embeds what has changed, up to a limit: the rest waits for the next drain. */
export async function drainEmbeddingBacklog(): Promise<EmbeddingsBackfillResult> {
  const apiKey = await findGatewayKey()
  if (!apiKey) return { embedded: 0, failed: 0, skipped: true }
  const drained = await embedEntities(apiKey, await listPending(DRAIN_ENTITY_LIMIT))
  return { ...drained, skipped: false }
}

/** Embeds everything that has changed, while a person watches. */
export async function backfillEmbeddings(
  onProgress: (progress: LongTaskProgress) => void,
): Promise<EmbeddingsBackfillResult> {
  const apiKey = await findGatewayKey()
  if (!apiKey) throw new Error('Connect OpenRouter before building the semantic index.')
  const pending = await listPending()
  const total = pending.length
  // `more` is spread last, so a caller can set the phase or add a detail. `total || 1` stands in
  // for an empty backlog: reported with a current of 1, it comes out as 100 percent.
  const report = (message: string, current: number, more: Partial<LongTaskProgress> = {}) => {
    const taskId = longTaskIds.semanticIndex
    const title = longTaskTitles[taskId]
    onProgress(buildLongTaskProgress({ taskId, title, message, current, total: total || 1, ...more }))
  }
  if (!total) {
    report('Semantic index is up to date.', 1, { phase: 'complete' })
    return { embedded: 0, failed: 0, skipped: false }
  }
  const all = total.toLocaleString()
  report(`Embedding ${all} tickets and docs…`, 0)
  const { embedded, failed } = await embedEntities(apiKey, pending, (current, detail) => {
    // `current` counts what has been embedded, not what was tried. With 25 entities this reports
    // at 10, 20 and 25. If one fails, the last step never comes, and the closing report below ends
    // the task instead.
    if (current === total || current % PROGRESS_STEP === 0)
      report(`Embedding tickets and docs (${current.toLocaleString()} of ${all})…`, current, { detail })
  })
  const stored = embedded.toLocaleString()
  if (failed) {
    const missing = `${failed.toLocaleString()} failed and will retry after the next sync.`
    report(`Embedded ${stored} items; ${missing}`, total, { phase: 'error' })
  } else report(`Semantic index ready — embedded ${stored} items.`, total, { phase: 'complete' })
  return { embedded, failed, skipped: false }
}

/** Only texts of the workspace's own connection are embedded: its key must not carry another client's texts away. */
async function listPending(limit?: number): Promise<EmbeddingEntity[]> {
  const connection = findConnectionForActiveWorkspace('jira')
  // Without a Jira connection the backlog is empty, which a build then reports as up to date.
  return connection ? listPendingEmbeddingEntities(connection.id, DEFAULT_EMBEDDING_MODEL, limit) : []
}
