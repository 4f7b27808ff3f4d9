/*
 * Pins how the age of a sync becomes a label and a stale flag, with a fixed present so that no
 * clock is read.
 */
import { expect, test } from 'vitest'
import { describeFreshness } from './describeFreshness'

const NOW = Date.parse('2026-03-10T12:00:00.000Z')
const SECOND = 1000
const HOUR = 3600 * SECOND

// Exactly 24 hours still count as fresh; one millisecond more is stale under the same label.
test.each([
  [59 * SECOND, 'synced moments ago', false],
  [3580 * SECOND, 'synced 60m ago', false],
  [24 * HOUR, 'synced 1d ago', false],
  [24 * HOUR + 1, 'synced 1d ago', true],
  [36 * HOUR, 'synced 2d ago', true],
  [-HOUR, 'synced moments ago', false],
])('%i ms ago reads "%s"', (age, label, stale) => {
  expect(describeFreshness(new Date(NOW - age).toISOString(), NOW)).toEqual({ label, stale })
})

test('no time means never', () => {
  expect(describeFreshness('soon', NOW)).toEqual({ label: 'never synced', stale: true })
})
