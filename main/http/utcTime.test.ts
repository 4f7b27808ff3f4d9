/*
 * Checks that times with offsets, and milliseconds as number or digits, become the same UTC text,
 * while words, empty text and null give undefined.
 */
import { expect, test } from 'vitest'
import { utcTime } from './utcTime'

test.each([
  ['2026-03-01T22:30:05.120-0500', '2026-03-02T03:30:05.120Z'],
  ['2026-03-01T12:00:00+05:30', '2026-03-01T06:30:00.000Z'],
  ['2026-03-01T12:00:00Z', '2026-03-01T12:00:00.000Z'],
  [1_772_366_400_000, '2026-03-01T12:00:00.000Z'],
  ['1772366400000', '2026-03-01T12:00:00.000Z'],
  ['soon', undefined],
  ['', undefined],
  [null, undefined],
])('reads %s', (value, utc) => expect(utcTime(value)).toBe(utc))
