import { z } from 'zod'

/** The input of a channel that takes none: whatever was sent is ignored. */
export const noInput: z.ZodType<undefined, undefined> = z.unknown().transform(() => undefined) as never
