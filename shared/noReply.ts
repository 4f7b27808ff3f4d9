import { z } from 'zod'

/** The reply of a channel whose answer the page has no use for: whatever comes is dropped. */
export const noReply: z.ZodType<void, unknown> = z.unknown().transform(() => undefined)
