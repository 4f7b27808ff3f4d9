/*
 * Turns a refused pull or push into an error whose code and message pass fixed limits, with the
 * caller's fallback standing in for a message that doesn't.
 */
import { z } from 'zod'

const LONGEST_MESSAGE = 300

const failureSchema = z.object({
  error: z.object({ code: z.unknown(), message: z.unknown() }).partial(),
})

/** The cloud answered a pull or a push, but not with what was asked for. */
export class SyncResponseError extends Error {
  override name = 'SyncResponseError'

  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }

  static async from(response: Response, fallback: string): Promise<SyncResponseError> {
    // A body that isn't JSON, or has another shape, leaves nothing told, so the fallbacks apply.
    const told = failureSchema.safeParse(await response.json().catch(() => undefined)).data?.error
    // A 401 outranks the code in the body, since the client tells by 'unauthorized' that it is
    // signed out.
    const code = response.status === 401 ? 'unauthorized' : safeErrorCode(told?.code)
    return new SyncResponseError(code, safeMessage(told?.message, fallback))
  }
}

export function safeErrorCode(value: unknown): string {
  return typeof value === 'string' && /^[A-Za-z0-9_.-]{1,100}$/.test(value) ? value : 'sync_failed'
}

export function safeMessage(value: unknown, fallback: string): string {
  return typeof value === 'string' && value.length <= LONGEST_MESSAGE ? value : fallback
}
