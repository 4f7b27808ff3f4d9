import { ZodArray, type ZodType } from 'zod'
import { parse } from '../shared/parse'

const ITEMS_AT_ONCE = 500

/** Long lists are checked in steps, between which the page can answer its user. */
export async function checkReply(schema: ZodType, reply: unknown): Promise<unknown> {
  if (!(schema instanceof ZodArray) || !Array.isArray(reply) || reply.length <= ITEMS_AT_ONCE)
    return parse(schema, reply)
  const checked: unknown[] = []
  for (let start = 0; start < reply.length; start += ITEMS_AT_ONCE) {
    if (start > 0) await scheduler.postTask(() => {})
    const items = schema.safeParse(reply.slice(start, start + ITEMS_AT_ONCE))
    // Checked as a whole, the list fails with the right places in its error.
    if (!items.success) return parse(schema, reply)
    checked.push(...(items.data as unknown[]))
  }
  return checked
}
