import { createOpenRouterEmbeddings } from '../../gateway/embeddings'
import { failedWith } from '../../http/errors'
import { logMain, summarizeError } from '../../log'
import { replaceEntityEmbeddings } from '../../store/assistant/embeddings'
import {
  type EmbeddingEntity,
  embeddingTextHash,
  readEmbeddingText,
} from '../../store/assistant/embeddingTexts'
import { chunkTextForEmbedding } from './chunkText'

export const DEFAULT_EMBEDDING_MODEL = 'openai/text-embedding-3-small'

const EMBED_BATCH_INPUTS = 16

interface Prepared extends EmbeddingEntity {
  textHash: string
  chunks: string[]
}

/**
 * Sends the entities' texts to the gateway and stores what they mean. One that the gateway refuses is passed over; any
 * other failure ends the work, since it would meet the rest as well.
 */
export async function embedEntities(
  apiKey: string,
  entities: readonly EmbeddingEntity[],
  onEntityDone?: (embedded: number, label: string) => void,
): Promise<{ embedded: number; failed: number }> {
  let embedded = 0
  let gone = 0
  const refusals: string[] = []

  async function embedGroup(group: readonly Prepared[]): Promise<void> {
    try {
      const input = group.flatMap(({ chunks }) => chunks)
      const vectors = await createOpenRouterEmbeddings(apiKey, { model: DEFAULT_EMBEDDING_MODEL, input })
      for (const { entityType, entityId, textHash, chunks, label } of group) {
        const own = vectors.splice(0, chunks.length)
        const model = DEFAULT_EMBEDDING_MODEL
        replaceEntityEmbeddings({ entityType, entityId, model, textHash, vectors: own })
        embedded += 1
        onEntityDone?.(embedded, label)
      }
    } catch (error) {
      if (!failedWith(error, 400, 403)) throw error
      // One refused text spoils its whole group: sent singly, the others get through.
      if (group.length > 1) for (const entity of group) await embedGroup([entity])
      else refusals.push(`${group[0]!.label}: ${summarizeError(error)}`)
    }
  }

  try {
    let group: Prepared[] = []
    for (const entity of entities) {
      const prepared = prepare(entity)
      if (!prepared) gone += 1
      else if (countChunks(group) + prepared.chunks.length <= EMBED_BATCH_INPUTS) group.push(prepared)
      else {
        await embedGroup(group)
        group = [prepared]
      }
    }
    if (group.length) await embedGroup(group)
  } catch (error) {
    const detail = { embedded, failed: entities.length - gone - embedded, error: summarizeError(error) }
    logMain('warn', 'embeddings.drain', 'Embedding drain stopped; will retry on the next drain', detail)
  }
  if (refusals.length)
    logMain('warn', 'embeddings.drain', `The gateway refused ${refusals.length} texts`, refusals.slice(0, 5))
  return { embedded, failed: entities.length - gone - embedded }
}

/** The text as it is now: it may have changed since the entity was listed. */
function prepare(entity: EmbeddingEntity): Prepared | undefined {
  const text = readEmbeddingText(entity)
  return text
    ? { ...entity, textHash: embeddingTextHash(text), chunks: chunkTextForEmbedding(text) }
    : undefined
}

function countChunks(group: readonly Prepared[]): number {
  return group.reduce((count, { chunks }) => count + chunks.length, 0)
}
