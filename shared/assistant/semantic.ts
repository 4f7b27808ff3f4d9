import { z } from 'zod'
import { noInput } from '../noInput'
import { request } from '../request'

export const semanticRelatedInputSchema = z.object({ ticketId: z.string() })

/** A ticket or document that is related to another by meaning or by words. */
export const relatedItemSchema = z.object({
  type: z.enum(['ticket', 'doc']),
  id: z.string(),
  /** A document has no key and carries its title here. */
  key: z.string(),
  title: z.string(),
})
export type RelatedItem = z.output<typeof relatedItemSchema>

export const embeddingsBackfillResultSchema = z.object({
  embedded: z.number(),
  failed: z.number(),
  skipped: z.boolean(),
})
export type EmbeddingsBackfillResult = z.output<typeof embeddingsBackfillResultSchema>

export const semanticRequests = {
  semanticRelated: request(
    'semantic:related',
    'getRelatedItemsForTicket',
    semanticRelatedInputSchema,
    relatedItemSchema.array(),
    (ticketId: string) => ({ ticketId }),
  ),
  embeddingsBackfill: request(
    'embeddings:backfill',
    'backfillEmbeddings',
    noInput,
    embeddingsBackfillResultSchema,
  ),
}
