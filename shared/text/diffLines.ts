export interface LineDiffRow {
  type: 'same' | 'removed' | 'added'
  text: string
}

/** The lines of both texts in reading order. Where they differ, what was removed comes first. */
export function diffLines(current: readonly string[], proposed: readonly string[]): LineDiffRow[] {
  const numbers = new Map<string, number>()
  const before = numberLines(current, numbers)
  const after = numberLines(proposed, numbers)
  const shorter = Math.min(before.length, after.length)
  // Most texts differ in the middle only, so just that is compared.
  let beginning = 0
  while (beginning < shorter && before[beginning] === after[beginning]) beginning++
  let ending = 0
  while (ending < shorter - beginning && before.at(-1 - ending) === after.at(-1 - ending)) ending++
  const canDrop = compareMiddles(
    before.subarray(beginning, before.length - ending),
    after.subarray(beginning, after.length - ending),
  )

  const rows: LineDiffRow[] = []
  let at = 0
  let proposedAt = 0
  while (at < before.length || proposedAt < after.length) {
    if (before[at] === after[proposedAt]) {
      rows.push({ type: 'same', text: current[at]! })
      at++
      proposedAt++
      continue
    }
    const left = before.length - at
    const proposedLeft = after.length - proposedAt
    // Within the common ending, what is left of one text also ends the other: the longer rest has lines to spare.
    const isRemoved =
      Math.min(left, proposedLeft) <= ending
        ? left > proposedLeft
        : canDrop(at - beginning, proposedAt - beginning)
    if (isRemoved) rows.push({ type: 'removed', text: current[at++]! })
    else rows.push({ type: 'added', text: proposed[proposedAt++]! })
  }
  return rows
}

/**
 * Answers whether the current line at one place can be dropped before the proposed text goes on from another, with as
 * many lines in common in what follows as there can be.
 */
type CanDrop = (at: number, proposedAt: number) => boolean

/** Equal lines get equal numbers, which compare faster than texts. */
function numberLines(lines: readonly string[], numbers: Map<string, number>): Int32Array {
  return Int32Array.from(lines, line => {
    const number = numbers.get(line) ?? numbers.size
    numbers.set(line, number)
    return number
  })
}

/** Only lines that both texts hold can be in common, so no others are compared. */
function compareMiddles(current: Int32Array, proposed: Int32Array): CanDrop {
  const rows = keepShared(current, proposed)
  const columns = keepShared(proposed, current)
  const canDrop = compareShared(rows.lines, columns.lines)
  return (at, proposedAt) => {
    const row = rows.before[at]!
    const column = columns.before[proposedAt]!
    const isShared = rows.before[at + 1]! > row
    return !isShared || column === columns.lines.length || canDrop(row, column)
  }
}

/** How far the first comparison looks beside the diagonal, and how much further each one after it. */
const FIRST_SLACK = 64
const SLACK_GROWTH = 16

/**
 * Two texts with few changes run side by side, so that a band along the diagonal of their table is enough. It was wide
 * enough when no more lines of the shorter text are left over than it has room for beside the diagonal.
 */
function compareShared(rows: Int32Array, columns: Int32Array): CanDrop {
  const shorter = Math.min(rows.length, columns.length)
  for (let slack = FIRST_SLACK; ; slack *= SLACK_GROWTH) {
    const { inCommon, canDrop } = compareBand(rows, columns, slack)
    if (shorter - inCommon <= slack) return canDrop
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
  const canDrop: CanDrop = (row, column) => {
    const cell = cellOf(row, column)
    return (drops[cell >>> 3]! & (1 << (cell & 7))) !== 0
  }
  return { inCommon: lengths[0]!, canDrop }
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
