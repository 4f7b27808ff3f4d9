import type { IncomingHttpHeaders } from 'node:http'
import { backgroundSignal } from './background'
import { headerValue } from './headerValue'
import { sleep } from './sleep'

const MAX_CONCURRENT_REQUESTS = 6
const RATE_LIMIT_REMAINING_FLOOR = 3
const MAX_RATE_LIMIT_PAUSE_MS = 60_000
/** Where a reply doesn't say when the budget is renewed. If this is too short, the next reply brings another pause. */
const SHORT_PAUSE_MS = 1_000
/** A reset time above this is a date in Unix seconds, one below it a number of seconds from now. */
const EPOCH_THRESHOLD = 1_000_000_000

interface Lane {
  active: number
  /** Those who wait for a slot, the longest waiting first. */
  waiters: (() => void)[]
}

interface Gate {
  /** What a person waits for never queues behind a sync. */
  person: Lane
  background: Lane
  /** Until then the background sends nothing. A person's requests go out all the same. */
  pausedUntil: number
}

/** Each service has a gate at each site, so that a site that is slow or spent holds up no other. */
const gates = new Map<string, Gate>()

function gateOf(service: string): Gate {
  const known = gates.get(service)
  if (known) return known
  const gate = {
    person: { active: 0, waiters: [] },
    background: { active: 0, waiters: [] },
    pausedUntil: 0,
  }
  gates.set(service, gate)
  return gate
}

/** Runs `run` as one of the service's six requests at a time, or of the six that a person has beside them. */
export async function withProviderRequestSlot<Result>(
  service: string,
  run: () => Promise<Result>,
): Promise<Result> {
  const gate = gateOf(service)
  const signal = backgroundSignal()
  const pause = gate.pausedUntil - Date.now()
  if (signal && pause > 0) await sleep(Math.min(pause, MAX_RATE_LIMIT_PAUSE_MS), signal)
  const lane = signal ? gate.background : gate.person
  await acquireProviderSlot(lane)
  try {
    return await run()
  } finally {
    releaseProviderSlot(lane)
  }
}

async function acquireProviderSlot(lane: Lane): Promise<void> {
  if (lane.active < MAX_CONCURRENT_REQUESTS) lane.active += 1
  else await new Promise<void>(resolve => lane.waiters.push(resolve))
}

/** A slot that someone waits for changes hands without being free in between. */
function releaseProviderSlot(lane: Lane): void {
  const next = lane.waiters.shift()
  if (next) next()
  else lane.active -= 1
}

/** Holds the next requests of syncs back when a reply says that the budget is nearly spent. */
export function noteRateLimitHeaders(service: string, headers: IncomingHttpHeaders): void {
  const remaining = headerValue(headers['ratelimit-remaining'] ?? headers['x-ratelimit-remaining'])
  if (remaining === undefined) return
  const reset = headerValue(headers['ratelimit-reset'] ?? headers['x-ratelimit-reset'])
  const spent = remaining.trim() !== '' && Number(remaining) <= RATE_LIMIT_REMAINING_FLOOR
  gateOf(service).pausedUntil = spent ? resolveResetTimestamp(reset) : 0
}

/** When the budget is renewed, in milliseconds since 1970. GitLab gives seconds, Jira a date. */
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
