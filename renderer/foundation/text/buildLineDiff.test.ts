/*
 * Checks the line diff in three ways: small cases in a table, thousands of generated texts against
 * a plain reference diff, and one very long pair. Rows are compared as strings that begin with a
 * space, a minus or a plus. The reference at the end fills a whole table, which is affordable only
 * for short texts.
 */
import { expect, test } from 'vitest'
import { buildLineDiff } from './buildLineDiff'

const MARKS = { same: ' ', removed: '-', added: '+' }
const diff = (current: string, proposed: string) =>
  buildLineDiff(current, proposed).map(({ type, text }) => MARKS[type] + text)

// An empty text counts as one empty line, so "" against "a" removes a line and adds one.
test.each([
  { current: 'a\nb', proposed: 'a\nb', rows: [' a', ' b'] },
  { current: '', proposed: '', rows: [' '] },
  { current: '', proposed: 'a', rows: ['-', '+a'] },
  { current: 'a\nb', proposed: 'a\nc', rows: [' a', '-b', '+c'] },
  { current: 'a\nb\nc', proposed: 'b\nc\nd', rows: ['-a', ' b', ' c', '+d'] },
  { current: 'a\nb', proposed: 'b\na', rows: ['-a', ' b', '+a'] },
  { current: 'a\r\nb\r\n', proposed: 'a\nb\n', rows: [' a', ' b', ' '] },
  { current: 'x', proposed: 'x\n', rows: [' x', '+'] },
  { current: 'a \nB', proposed: 'a\nb', rows: ['-a ', '-B', '+a', '+b'] },
  // The first line that fits is the one in common, although the texts also end alike.
  { current: 'x\na', proposed: 'a\ny\na', rows: ['-x', ' a', '+y', '+a'] },
])('$current → $proposed', ({ current, proposed, rows }) => {
  expect(diff(current, proposed)).toEqual(rows)
})

test('leaving out what both texts begin and end with changes no row', () => {
  // The fixed seed gives the same texts in each run, so a failure can be repeated.
  let seed = 7
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  // One to nine lines out of four letters repeat often, which gives many pairs with several
  // equally short diffs, where the choice between them must agree too.
  const write = () => Array.from({ length: 1 + random(9) }, () => 'abcd'[random(4)]!)
  for (let round = 0; round < 3000; round++) {
    const [current, proposed] = [write(), write()]
    expect(diff(current.join('\n'), proposed.join('\n'))).toEqual(diffByWholeTable(current, proposed))
  }
})

test('texts of many thousand lines are compared without a table as large as their product', () => {
  // A full table for this pair would have 3.6 billion cells.
  const lines = Array.from({ length: 60_000 }, (_, line) => `line ${line}`)
  const changed = lines.with(30_000, 'another line')
  expect(diff(lines.join('\n'), changed.join('\n')).filter(row => !row.startsWith(' '))).toEqual([
    '-line 30000',
    '+another line',
  ])
})

function diffByWholeTable(current: string[], proposed: string[]): string[] {
  // How many lines the rests from `i` and `j` on have in common, in order; past either end it is
  // 0.
  const common = (i: number, j: number): number => table[i]?.[j] ?? 0
  const table: number[][] = current.map(() => [])
  // Filled from the back, because a cell is worked out from those after it.
  for (let i = current.length - 1; i >= 0; i--)
    for (let j = proposed.length - 1; j >= 0; j--)
      table[i]![j] =
        current[i] === proposed[j] ? common(i + 1, j + 1) + 1 : Math.max(common(i + 1, j), common(i, j + 1))

  const rows: string[] = []
  let [i, j] = [0, 0]
  while (i < current.length && j < proposed.length) {
    // `push` answers the new length, at least 1, so `j++` runs too. On a tie below, the removal
    // goes first.
    if (current[i] === proposed[j]) rows.push(` ${current[i++]}`) && j++
    else if (common(i + 1, j) >= common(i, j + 1)) rows.push(`-${current[i++]}`)
    else rows.push(`+${proposed[j++]}`)
  }
  // At least one text is used up by now; what is left of the other is removed or added as a whole.
  return [...rows, ...current.slice(i).map(line => `-${line}`), ...proposed.slice(j).map(line => `+${line}`)]
}
