/*
 * Turns texts into vectors with one request and refuses a reply that doesn't give exactly one
 * vector for each text.
 */
import { postToOpenRouter } from './postToOpenRouter'

interface EmbeddingsReply {
  data?: { index?: number; embedding?: number[] }[]
}

/** One vector for each text, in the order of the texts. */
export async function createOpenRouterEmbeddings(
  apiKey: string,
  request: { model: string; input: string[] },
  signal?: AbortSignal,
): Promise<Float32Array[]> {
  const { data = [] } = await postToOpenRouter<EmbeddingsReply>(apiKey, {
    path: '/embeddings',
    body: request,
    pauseMs: 120_000,
    signal,
  })
  const vectors = data
    .toSorted((a, b) => (a.index ?? 0) - (b.index ?? 0))
    .flatMap(({ embedding }) => (Array.isArray(embedding) ? [Float32Array.from(embedding)] : []))
  // The second check catches entries without a vector: for one text, two entries with one vector
  // would pass the first.
  if (vectors.length !== request.input.length || vectors.length !== data.length)
    throw new Error('OpenRouter returned an unexpected embeddings payload.')
  return vectors
}
