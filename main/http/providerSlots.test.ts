/*
 * Checks that a service's slots and rate-limit pauses hold back syncs but not a person's requests.
 * A call wrapped by `sync` runs with a background signal and so takes the background lane, while a
 * bare `withProviderRequestSlot` counts as a person's. The clock is faked, so a pause can be read
 * off as the difference between two times. Gates outlive a test, which is why the slot test and
 * the pause tests use different service names.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { inBackground } from './background'
import { noteRateLimitHeaders, withProviderRequestSlot } from './providerSlots'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const { signal } = new AbortController()
/** As a sync asks. */
const sync = <Result>(service: string, run: () => Promise<Result>) =>
  inBackground(signal, () => withProviderRequestSlot(service, run))

test('six requests of a sync run at once, the others in the order they came, and nobody waits for them', async () => {
  const started: number[] = []
  const finish: (() => void)[] = []
  const runs = Array.from({ length: 8 }, (_, place) =>
    sync('busy', () => {
      started.push(place)
      return new Promise<void>((resolve, reject) => {
        // Place 3 fails, to show that a slot is passed on after an error too.
        finish[place] = place === 3 ? () => reject(new Error('failed')) : resolve
      })
    }),
  )
  // The expectation is attached before the failure happens, or the rejection would count as
  // unhandled.
  const failed = expect(runs[3]).rejects.toThrow('failed')
  // This await and the next would hang if the full background lane held them up.
  await sync('another site', async () => {})
  await withProviderRequestSlot('busy', async () => {})
  expect(started).toEqual([0, 1, 2, 3, 4, 5])
  finish[3]!()
  await failed
  expect(started).toEqual([0, 1, 2, 3, 4, 5, 6])
  for (const place of [0, 1, 2, 4, 5, 6]) finish[place]!()
  await expect.poll(() => finish[7]).toBeDefined()
  finish[7]!()
  await Promise.all([...runs.slice(0, 3), ...runs.slice(4)])
})

/**
 * Months count from zero, so this is 4 May 2026, which the dates in the table build on.
 */
const now = Date.UTC(2026, 4, 4)
const inSeconds = (seconds: number) => String(now / 1000 + seconds)

// A reset of 3600 seconds is cut to 60_000 ms, and one in the past pauses nothing. The name
// without "x-" wins, so 10 left outranks the 0 beside it, and "plenty" becomes NaN, which is not
// at most 3.
test.each([
  { headers: { 'x-ratelimit-remaining': '2', 'x-ratelimit-reset': '5' }, pause: 5_000 },
  { headers: { 'ratelimit-remaining': '0', 'ratelimit-reset': inSeconds(9) }, pause: 9_000 },
  { headers: { 'ratelimit-remaining': '3', 'ratelimit-reset': '1700000000' }, pause: 0 },
  { headers: { 'ratelimit-remaining': '3', 'ratelimit-reset': inSeconds(3600) }, pause: 60_000 },
  { headers: { 'ratelimit-remaining': '1', 'ratelimit-reset': '2026-05-04T00:00Z' }, pause: 0 },
  { headers: { 'x-ratelimit-remaining': '1', 'x-ratelimit-reset': '2026-05-04T00:00:05Z' }, pause: 5_000 },
  { headers: { 'x-ratelimit-remaining': '1', 'x-ratelimit-reset': 'soon' }, pause: 1_000 },
  { headers: { 'x-ratelimit-remaining': '1' }, pause: 1_000 },
  { headers: { 'ratelimit-remaining': '10', 'x-ratelimit-remaining': '0' }, pause: 0 },
  { headers: { 'x-ratelimit-remaining': 'plenty' }, pause: 0 },
  { headers: {}, pause: 30_000 },
])('a reply with $headers makes a sync wait for $pause ms', async ({ headers, pause }) => {
  vi.setSystemTime(now)
  // A pause of 30 seconds is in force first: rows with 0 show it lifted, and the row without
  // headers shows it left alone.
  noteRateLimitHeaders('paused', { 'ratelimit-remaining': '0', 'ratelimit-reset': '30' })
  noteRateLimitHeaders('paused', headers)
  let startedAt: number | undefined
  const run = sync('paused', async () => {
    startedAt = Date.now()
  })
  expect(await withProviderRequestSlot('paused', async () => Date.now())).toBe(now)
  await vi.runAllTimersAsync()
  await run
  expect(startedAt).toBe(now + pause)
})

test('a cancelled sync waits for no budget', async () => {
  vi.setSystemTime(now)
  noteRateLimitHeaders('paused', { 'ratelimit-remaining': '0', 'ratelimit-reset': '30' })
  const stop = new AbortController()
  const run = inBackground(stop.signal, () => withProviderRequestSlot('paused', async () => Date.now()))
  stop.abort()
  // The wait ends early without an error and `run` is still called. Turning the abort into
  // `SyncCancelled` is left to the retry loop.
  expect(await run).toBe(now)
})
