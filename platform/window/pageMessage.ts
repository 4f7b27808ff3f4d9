import { z } from 'zod'

const pageMessageSchema = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('request'),
    id: z.number(),
    channel: z.string(),
    input: z.unknown().optional(),
    /** Paths to the values that are undefined, which JSON can't say. */
    unset: z.string().array().min(1).array(),
  }),
  z.object({ kind: z.literal('open'), address: z.string() }),
  /** A page begins; what was done for the one before it has no use any more. */
  z.object({ kind: z.literal('begun') }),
  z.object({ kind: z.literal('loaded') }),
  z.object({ kind: z.literal('resized') }),
  /** The page wants to hear the machine. */
  z.object({ kind: z.literal('listen'), id: z.number() }),
  /** The page has heard enough of the machine. */
  z.object({ kind: z.literal('hush'), id: z.number() }),
])

/** What the page tells the back end. */
export type PageMessage = z.output<typeof pageMessageSchema>

/** Reads a message of the page, and gives nothing for a text that is none. */
export function readPageMessage(text: string): PageMessage | undefined {
  try {
    return pageMessageSchema.parse(JSON.parse(text))
  } catch {
    return undefined
  }
}
