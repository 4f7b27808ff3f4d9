const BASE_RETRY_DELAY_MS = 500
const JITTER_MS = 100

/** A rate limit says itself how long to wait; every other failure waits twice as long as the one before. */
export function retryDelayMs(attempt: number, statusCode?: number, retryAfter?: string): number {
  const told = statusCode === 429 ? parseRetryAfterMs(retryAfter) : undefined
  return told ?? BASE_RETRY_DELAY_MS * 2 ** attempt + Math.floor(Math.random() * JITTER_MS)
}

/** The header holds seconds or an HTTP date. */
function parseRetryAfterMs(value: string | undefined): number | undefined {
  if (!value?.trim()) return undefined
  const seconds = Number(value)
  const ms = Number.isFinite(seconds) ? seconds * 1000 : Date.parse(value) - Date.now()
  return Number.isNaN(ms) ? undefined : Math.max(0, ms)
}
