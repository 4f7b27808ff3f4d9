import { createOpenRouterEmbeddings } from '../../gateway/embeddings'
import { findGatewayKey } from '../../gateway/gatewayKey'
import { DEFAULT_EMBEDDING_MODEL } from './embedEntities'

/** The longest wait for the gateway: somebody waits for a search that would find something by words at once. */
const PATIENCE_MS = 10_000

/** What a query means. It isn't known without a gateway that answers: a search then goes by words alone. */
export async function embedQuery(query: string): Promise<Float32Array | undefined> {
  try {
    const apiKey = await findGatewayKey()
    if (!apiKey) return undefined
    const request = { model: DEFAULT_EMBEDDING_MODEL, input: [query] }
    const [vector] = await createOpenRouterEmbeddings(apiKey, request, AbortSignal.timeout(PATIENCE_MS))
    return vector
  } catch {
    return undefined
  }
}
