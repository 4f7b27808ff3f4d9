import type { IncomingHttpHeaders } from 'node:http'
import { headerValue } from './headerValue'
import { sleep } from './sleep'

const MAX_CONCURRENT_REQUESTS = 6
const RATE_LIMIT_REMAINING_FLOOR = 3
const MAX_RATE_LIMIT_PAUSE_MS = 60_000
/** Where a reply doesn't say when the budget is renewed: if this is too short, the next one will tell. */
const SHORT_PAUSE_MS = 1_000
/** A reset time above this is a date in Unix seconds, one below it a number of seconds from now. */
const EPOCH_THRESHOLD = 1_000_000_000

interface Gate {
  active: number
  /** Those who wait for a slot, the longest waiting first. */
  waiters: (() => void)[]
  pausedUntil: number
}

/** One for each provider, whatever the connection or workspace. */
const gates = new Map<string, Gate>()

function gateOf(providerId: string): Gate {
  const known = gates.get(providerId)
  if (known) return known
  const gate = { active: 0, waiters: [], pausedUntil: 0 }
  gates.set(providerId, gate)
  return gate
}

/** Runs `run` as one of the provider's six requests at a time. The signal ends a wait for the budget's renewal. */
export async function withProviderRequestSlot<Result>(
  providerId: string,
  run: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const gate = gateOf(providerId)
  await acquireProviderSlot(gate, signal)
  try {
    return await run()
  } finally {
    releaseProviderSlot(gate)
  }
}

async function acquireProviderSlot(gate: Gate, signal?: AbortSignal): Promise<void> {
  const pause = gate.pausedUntil - Date.now()
  if (pause > 0) await sleep(Math.min(pause, MAX_RATE_LIMIT_PAUSE_MS), signal)
  if (gate.active < MAX_CONCURRENT_REQUESTS) gate.active += 1
  else await new Promise<void>(resolve => gate.waiters.push(resolve))
}

/** A slot that someone waits for changes hands without being free in between. */
function releaseProviderSlot(gate: Gate): void {
  const next = gate.waiters.shift()
  if (next) next()
  else gate.active -= 1
}

/** Holds the provider's next requests back when a reply says that the budget is nearly spent. */
export function noteRateLimitHeaders(providerId: string, headers: IncomingHttpHeaders): void {
  const remaining = headerValue(headers['ratelimit-remaining'] ?? headers['x-ratelimit-remaining'])
  if (remaining === undefined) return
  const reset = headerValue(headers['ratelimit-reset'] ?? headers['x-ratelimit-reset'])
  const spent = remaining.trim() !== '' && Number(remaining) <= RATE_LIMIT_REMAINING_FLOOR
  gateOf(providerId).pausedUntil = spent ? resolveResetTimestamp(reset) : 0
}

/** GitLab gives seconds, Jira a date. */
function resolveResetTimestamp(reset = ''): number {
  const now = Date.now()
  const seconds = reset.trim() ? Number(reset) : Number.NaN
  const date = Date.parse(reset)
  if (Number.isFinite(seconds)) {
    const resetAt = seconds > EPOCH_THRESHOLD ? seconds * 1000 : now + seconds * 1000
    return Math.min(resetAt, now + MAX_RATE_LIMIT_PAUSE_MS)
  }
  return Number.isNaN(date) ? now + SHORT_PAUSE_MS : Math.min(date, now + MAX_RATE_LIMIT_PAUSE_MS)
}
