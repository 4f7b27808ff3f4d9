import { Refusal } from '../support/site/Refusal'
import type { Site } from './site'

/** Counts requests in fixed windows. A good answer says how many are left, never when the window ends. */
export function limitRate(site: Site): () => Record<string, string> {
  let started = 0
  let used = 0
  return (): Record<string, string> => {
    const limit = site.settings.rateLimit
    if (!limit) return {}
    const now = site.now()
    if (now - started >= limit.windowMs) {
      started = now
      used = 0
    }
    used += 1
    if (used > limit.requests) {
      const seconds = Math.ceil((started + limit.windowMs - now) / 1000)
      const body = { errorMessages: ['Rate limit exceeded.'], errors: {} }
      throw new Refusal(429, body, 'too many requests', { 'retry-after': String(seconds) })
    }
    return {
      'x-ratelimit-limit': String(limit.requests),
      'x-ratelimit-remaining': String(limit.requests - used),
    }
  }
}
