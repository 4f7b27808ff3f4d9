/*
 * Checks the small helpers for waiting, limited concurrency, cursor overlap and error wording. The
 * concurrency test uses real timers of a few milliseconds, so the relative lengths of its items
 * decide the order in which they end; the other helpers are run through tables.
 */
import { expect, test } from 'vitest'
import { explainTrouble } from './explainTrouble'
import { mapConcurrent } from './mapConcurrent'
import { sleep } from './sleep'
import { subtractOverlap } from './subtractOverlap'

test('works on a few items at a time, and ends with what is under way after a failure', async () => {
  let active = 0
  let most = 0
  const done: number[] = []
  const work = async (item: number) => {
    active += 1
    most = Math.max(most, active)
    await sleep(item)
    active -= 1
    if (item === 3) throw new Error('three')
    done.push(item)
    return item * 2
  }
  // The item of 1 ms ends first and makes room for 10, then 2 follows, yet the results keep the
  // order of the input.
  expect(await mapConcurrent([20, 1, 10, 2], 2, work)).toEqual([40, 2, 20, 4])
  expect(most).toBe(2)
  done.length = 0
  // Item 3 fails while 15 is still running. The rejection comes only once 15 has ended, and
  // neither 1 is started.
  await expect(mapConcurrent([3, 15, 1, 1], 2, work)).rejects.toThrow('three')
  expect(done).toEqual([15])
})

// The offset +0100 makes 10:05 the same moment as 09:05 UTC. Five minutes past the epoch would go
// below zero, so it stops at zero.
test.each([
  ['2025-03-01T09:05:00.000Z', '2025-03-01T08:55:00.000Z'],
  ['2025-03-01T10:05:00.000+0100', '2025-03-01T08:55:00.000Z'],
  ['1970-01-01T00:05:00.000Z', '1970-01-01T00:00:00.000Z'],
  ['yesterday', 'yesterday'],
])('moves the cursor %s ten minutes back', (value, expected) => {
  expect(subtractOverlap(value, 600_000)).toBe(expected)
})

test.each([
  ['SELF_SIGNED_CERT_IN_CHAIN', "its certificate isn't trusted on this computer"],
  ['UNABLE_TO_VERIFY_LEAF_SIGNATURE', "its certificate isn't trusted on this computer"],
  ['ERR_SSL_WRONG_VERSION_NUMBER', 'there is no HTTPS at that address'],
  ['EHOSTUNREACH', 'no network leads there'],
])('says %s in words', (code, words) => {
  expect(explainTrouble('jira', Object.assign(new Error('tls'), { code }))).toMatchObject({
    message: `Jira can't be reached (${words}).`,
  })
})
