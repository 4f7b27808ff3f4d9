import { createOpenRouterEmbeddings } from '../../gateway/embeddings'
import { findGatewayKey } from '../../gateway/gatewayKey'
import { DEFAULT_EMBEDDING_MODEL } from './embedEntities'

/** Nothing without a gateway that answers: a search then goes by words alone. */
export async function embedQuery(query: string): Promise<Float32Array | undefined> {
  try {
    const apiKey = await findGatewayKey()
    if (!apiKey) return undefined
    const [vector] = await createOpenRouterEmbeddings(apiKey, {
      model: DEFAULT_EMBEDDING_MODEL,
      input: [query],
    })
    return vector
  } catch {
    return undefined
  }
}
