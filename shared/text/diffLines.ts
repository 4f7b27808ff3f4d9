export interface LineDiffRow {
  type: 'same' | 'removed' | 'added'
  text: string
}

/** The lines of both in reading order; where they differ, what was removed comes first. */
export function diffLines(current: readonly string[], proposed: readonly string[]): LineDiffRow[] {
  const numbers = new Map<string, number>()
  const [a, b] = [numberLines(current, numbers), numberLines(proposed, numbers)]
  const least = Math.min(a.length, b.length)
  let begin = 0
  while (begin < least && a[begin] === b[begin]) begin++
  let ending = 0
  while (ending < least - begin && a.at(-1 - ending) === b.at(-1 - ending)) ending++
  const dropsFreely = compareMiddles(
    a.subarray(begin, a.length - ending),
    b.subarray(begin, b.length - ending),
  )

  const rows: LineDiffRow[] = []
  for (let i = 0, j = 0; i < a.length || j < b.length; ) {
    if (a[i] === b[j]) {
      rows.push({ type: 'same', text: current[i++]! })
      j++
      continue
    }
    const [aLeft, bLeft] = [a.length - i, b.length - j]
    // Within the common ending, what is left of one text also ends the other: the longer rest has lines to spare.
    const removes = Math.min(aLeft, bLeft) <= ending ? aLeft > bLeft : dropsFreely(i - begin, j - begin)
    if (removes) rows.push({ type: 'removed', text: current[i++]! })
    else rows.push({ type: 'added', text: proposed[j++]! })
  }
  return rows
}

/** Equal lines get equal numbers, which compare faster than texts. */
function numberLines(lines: readonly string[], numbers: Map<string, number>): Int32Array {
  return Int32Array.from(lines, line => {
    const number = numbers.get(line) ?? numbers.size
    numbers.set(line, number)
    return number
  })
}

/**
 * Answers whether dropping a current line, at a place in both texts, leaves as much in common as there was.
 * Only lines that both texts hold can be in common, so no others are compared.
 */
function compareMiddles(a: Int32Array, b: Int32Array): (i: number, j: number) => boolean {
  const rows = keepShared(a, b)
  const columns = keepShared(b, a)
  const dropsFreely = compareShared(rows.lines, columns.lines)
  return (i, j) => {
    const [row, column] = [rows.before[i]!, columns.before[j]!]
    const shared = rows.before[i + 1]! > row
    return !shared || column === columns.lines.length || dropsFreely(row, column)
  }
}

/** How far the first comparison looks beside the diagonal, and how much further each one after it. */
const FIRST_SLACK = 64
const SLACK_GROWTH = 16

/**
 * Two texts with few changes run side by side, so that a band along the diagonal of their table is enough. It was wide
 * enough when no more lines of the shorter text are left over than it has room for beside the diagonal.
 */
function compareShared(rows: Int32Array, columns: Int32Array): (row: number, column: number) => boolean {
  const shorter = Math.min(rows.length, columns.length)
  for (let slack = FIRST_SLACK; ; slack *= SLACK_GROWTH) {
    const { inCommon, dropsFreely } = compareBand(rows, columns, slack)
    if (shorter - inCommon <= slack) return dropsFreely
  }
}

/**
 * Works out the lengths of the longest common subsequences from the last lines to the first; of them the table keeps
 * one bit a cell. What lies outside of the band counts as having nothing in common.
 */
function compareBand(rows: Int32Array, columns: Int32Array, slack: number) {
  const height = rows.length
  const width = columns.length
  const before = Math.min(height, Math.max(0, height - width) + slack)
  const after = Math.min(width, Math.max(0, width - height) + slack)
  const span = before + after + 1
  const drops = new Uint8Array(Math.ceil((height * span) / 8))
  const lengths = new Uint32Array(width + 1)
  const cellOf = (row: number, column: number) => row * span + column - row + before
  for (let row = height - 1; row >= 0; row--) {
    const line = rows[row]
    const last = Math.min(width - 1, row + after)
    let diagonal = lengths[last + 1]!
    let right = 0
    let cell = cellOf(row, last)
    for (let column = last; column >= Math.max(0, row - before); column--, cell--) {
      const below = lengths[column]!
      right = line === columns[column] ? diagonal + 1 : Math.max(below, right)
      if (right === below) drops[cell >>> 3]! |= 1 << (cell & 7)
      lengths[column] = right
      diagonal = below
    }
  }
  const dropsFreely = (row: number, column: number) => {
    const cell = cellOf(row, column)
    return (drops[cell >>> 3]! & (1 << (cell & 7))) !== 0
  }
  return { inCommon: lengths[0]!, dropsFreely }
}

/** The lines that the other text holds too, and how many of them stand before each line. */
function keepShared(lines: Int32Array, other: Int32Array) {
  const others = new Set(other)
  const before = new Uint32Array(lines.length + 1)
  lines.forEach((line, index) => {
    before[index + 1] = before[index]! + Number(others.has(line))
  })
  return { lines: lines.filter(line => others.has(line)), before }
}
