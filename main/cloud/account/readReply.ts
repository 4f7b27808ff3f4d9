import type { z } from 'zod'
import { parse } from '../../../shared/parse'

/** What a good reply holds. A proxy or a service under maintenance may answer in the cloud's place. */
export async function readReply<Schema extends z.ZodType>(
  schema: Schema,
  reply: Response,
): Promise<z.output<Schema>> {
  const answer = await reply.json().catch(cause => {
    throw new Error('QuartzMill Cloud answered with a web page instead of data.', { cause })
  })
  return parse(schema, answer)
}
