/*
 * Checks that `diffLines` loses no line and keeps as many as possible. Each case runs in both
 * directions, and the number of lines kept is compared with a count from a simple table, which
 * shares no code with `diffLines`.
 */
import { expect, test } from 'vitest'
import { diffLines } from './diffLines'

/** The length of the longest common subsequence, worked out in the plainest way. */
function countInCommon(a: readonly string[], b: readonly string[]): number {
  let lengths = b.map(() => 0)
  for (const line of a) {
    const next: number[] = []
    for (const [column, other] of b.entries()) {
      // Before the first column there is nothing in common, hence the 0. For x, y against y, x the
      // rows are [0, 1] and [1, 1], so the answer is 1.
      const diagonal = lengths[column - 1] ?? 0
      next.push(line === other ? diagonal + 1 : Math.max(lengths[column]!, next[column - 1] ?? 0))
    }
    lengths = next
  }
  return lengths.at(-1) ?? 0
}

/** Few different lines, as code and JSON have them. */
const lines = Array.from({ length: 500 }, (_, index) => String((index * index) % 37))
const [first, middle, last] = [lines.slice(0, 200), lines.slice(200, 350), lines.slice(350)]

test.each([
  { what: 'a line changed here and there', changed: lines.map((line, at) => (at % 90 ? line : 'new')) },
  { what: 'a part moved to the end', changed: [...first, ...last, ...middle] },
  { what: 'a part gone and another come', changed: ['0', ...first, ...last, ...first] },
  { what: 'all turned around', changed: lines.toReversed() },
])('leaves as much as can be left with $what', ({ changed }) => {
  for (const [before, after] of [
    [lines, changed],
    [changed, lines],
  ] as const) {
    const rows = diffLines(before, after)
    const textsOf = (dropped: string) => rows.filter(({ type }) => type !== dropped).map(({ text }) => text)
    // Without the added rows the old text must remain, and without the removed rows the new one,
    // both in order.
    expect([textsOf('added'), textsOf('removed')]).toEqual([before, after])
    expect(rows.filter(({ type }) => type === 'same')).toHaveLength(countInCommon(before, after))
  }
})
