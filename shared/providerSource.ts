import { z } from 'zod'

/** Where a mirrored row comes from. */
export const providerSourceSchema = z.object({
  providerId: z.string(),
  /** The provider's own id of the item. */
  externalId: z.string(),
  url: z.string(),
})
