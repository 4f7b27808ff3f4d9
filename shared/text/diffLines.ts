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
 * Only lines that both texts hold can be in common, so the table has no others. The lengths of the longest
 * common subsequences are worked out from the last lines to the first; of them the table keeps one bit a cell.
 */
function compareMiddles(a: Int32Array, b: Int32Array): (i: number, j: number) => boolean {
  const rows = keepShared(a, b)
  const columns = keepShared(b, a)
  const width = columns.lines.length
  const drops = new Uint8Array(Math.ceil((rows.lines.length * width) / 8))
  const lengths = new Uint32Array(width)
  for (let row = rows.lines.length - 1; row >= 0; row--) {
    const line = rows.lines[row]
    let diagonal = 0
    let right = 0
    for (let column = width - 1; column >= 0; column--) {
      const below = lengths[column]!
      right = line === columns.lines[column] ? diagonal + 1 : Math.max(below, right)
      const cell = row * width + column
      if (right === below) drops[cell >>> 3]! |= 1 << (cell & 7)
      lengths[column] = right
      diagonal = below
    }
  }
  return (i, j) => {
    const [row, column] = [rows.before[i]!, columns.before[j]!]
    const shared = rows.before[i + 1]! > row
    if (!shared || column === width) return true
    const cell = row * width + column
    return (drops[cell >>> 3]! & (1 << (cell & 7))) !== 0
  }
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
