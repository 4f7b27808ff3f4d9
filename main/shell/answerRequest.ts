import type { z } from 'zod'
import type { AppWindow } from '../../platform'
import type { Request } from '../../shared/request'

type Handler = (input: never, caller: AppWindow) => unknown

/** Checks the input before the handler sees it, and the reply where its entry asks for that. */
export async function answerRequest(
  { input, reply, checksReply }: Request,
  handler: Handler,
  sent: unknown,
  caller: AppWindow,
): Promise<unknown> {
  const answer = await handler(parse(input, sent) as never, caller)
  if (checksReply) parse(reply, answer)
  return answer
}

function parse(schema: z.ZodType, value: unknown): unknown {
  const { success, data, error } = schema.safeParse(value)
  if (success) return data
  throw new Error(error.issues.map(describeIssue).join('\n'))
}

/** A record's own rules speak for themselves; the others need the field's name. */
function describeIssue({ code, path, message }: z.core.$ZodIssue): string {
  return path.length === 0 || code === 'custom' ? message : `${path.join('.')}: ${message}`
}
