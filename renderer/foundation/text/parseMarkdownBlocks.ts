/**
 * Cuts Markdown text into a flat list of blocks in one pass over its lines. The main loop skips
 * blank lines and hands the next other line to `readBlock`, which answers a block and the index
 * where reading goes on; that index must lie past the start, or the loop would not end. The order
 * of the tests in `readBlock` decides between the kinds, and a paragraph takes what no other kind
 * claims. Inline marks stay in the texts.
 */
export type MarkdownBlock =
  | { type: 'heading'; level: number; text: string }
  | { type: 'hr' }
  | { type: 'table'; header: string[]; rows: string[][] }
  | { type: 'ul' | 'ol'; items: string[] }
  | { type: 'code' | 'blockquote' | 'paragraph'; text: string }

const HEADING = /^(#{1,6})\s(.+)$/s
const BULLET_ITEM = /^[-*]\s+/
const NUMBERED_ITEM = /^\d+\.\s+/
/**
 * Looser than HEADING: "# " without text is no heading, yet it ends the paragraph above and begins
 * one of its own.
 */
const BLOCK_MARKER = /^(?:#{1,6}\s|[-*]\s|\d+\.\s|>|```)/

/** Cuts a text into blocks by a small grammar of lines. Blocks hold no blocks, and every line finds a place. */
export function parseMarkdownBlocks(content: string): MarkdownBlock[] {
  const lines = content.replaceAll('\r\n', '\n').split('\n')
  const blocks: MarkdownBlock[] = []
  let at = 0
  while (at < lines.length) {
    if (isBlank(lines[at]!)) {
      at++
      continue
    }
    const { block, next } = readBlock(lines, at)
    blocks.push(block)
    at = next
  }
  return blocks
}

interface ReadBlock {
  block: MarkdownBlock
  /** The first line after it. */
  next: number
}

function readBlock(lines: string[], start: number): ReadBlock {
  const line = lines[start]!
  const heading = HEADING.exec(line)
  if (heading) {
    const [, marker = '', text = ''] = heading
    return { block: { type: 'heading', level: marker.length, text: text.trim() }, next: start + 1 }
  }
  if (isHorizontalRule(line)) return { block: { type: 'hr' }, next: start + 1 }
  // A row begins a table only with a separator right below it; on the last line the empty string
  // stands in for that and fails the test.
  if (isTableRow(line) && isTableSeparatorRow(lines[start + 1] ?? '')) {
    const next = findEnd(lines, start + 2, isTableRow)
    const rows = lines.slice(start + 2, next).map(splitTableRow)
    return { block: { type: 'table', header: splitTableRow(line), rows }, next }
  }
  if (BULLET_ITEM.test(line)) return readList(lines, start, 'ul', BULLET_ITEM)
  if (NUMBERED_ITEM.test(line)) return readList(lines, start, 'ol', NUMBERED_ITEM)
  if (line.startsWith('```')) {
    // Code runs to the next line that begins with three backticks, or to the end of the text. In
    // that case `end + 1` lies beyond the last line, which the main loop takes as finished.
    const end = findEnd(lines, start + 1, each => !each.startsWith('```'))
    return { block: { type: 'code', text: lines.slice(start + 1, end).join('\n') }, next: end + 1 }
  }
  if (line.startsWith('>')) {
    const next = findEnd(lines, start, each => each.startsWith('>'))
    const text = lines.slice(start, next).map(each => each.replace(/^>\s?/, ''))
    return { block: { type: 'blockquote', text: text.join('\n') }, next }
  }
  // The first line is taken untested, so that one which looks like a block start but became no
  // block, such as a lone "| a |", still moves the reading on.
  const next = findEnd(lines, start + 1, each => !isBlank(each) && !isBlockStart(each))
  return { block: { type: 'paragraph', text: lines.slice(start, next).join('\n') }, next }
}

function readList(lines: string[], start: number, type: 'ul' | 'ol', marker: RegExp): ReadBlock {
  const isItem = (line: string) => marker.test(line)
  const items: string[] = []
  let at = start
  // The caller has already matched the first line, so a list has at least one item and `at`
  // advances.
  while (at < lines.length && isItem(lines[at]!)) {
    items.push(lines[at]!.replace(marker, '').trim())
    at = skipBlankLinesBeforeNextListItem(lines, at + 1, isItem)
  }
  return { block: { type, items }, next: at }
}

/** Where a list goes on after blank lines; where it ends, the line it was given. */
function skipBlankLinesBeforeNextListItem(
  lines: string[],
  start: number,
  isItem: (line: string) => boolean,
): number {
  const next = findEnd(lines, start, isBlank)
  // Answering `start` leaves the blank lines to the main loop and ends the list there.
  return next < lines.length && isItem(lines[next]!) ? next : start
}

/** The first line from `start` on that the test does not hold for. */
function findEnd(lines: string[], start: number, test: (line: string) => boolean): number {
  let at = start
  while (at < lines.length && test(lines[at]!)) at++
  return at
}

function isBlank(line: string): boolean {
  return line.trim() === ''
}

function isHorizontalRule(line: string): boolean {
  return /^(?:-{3,}|\*{3,}|_{3,})$/.test(line.trim())
}

function isTableRow(line: string): boolean {
  return /^\|.*\|$/s.test(line.trim())
}

function isTableSeparatorRow(line: string): boolean {
  // "|---|:-:|" gives the cells "---" and ":-:", which both pass; one cell with other text makes
  // it an ordinary row.
  return isTableRow(line) && splitTableRow(line).every(cell => /^:?-+:?$/.test(cell))
}

function splitTableRow(line: string): string[] {
  // Only one pipe is taken off each end, so an empty cell survives: "| a || b |" gives "a", "" and
  // "b".
  return line
    .trim()
    .replace(/^\|/, '')
    .replace(/\|$/, '')
    .split('|')
    .map(cell => cell.trim())
}

function isBlockStart(line: string): boolean {
  // Asked only for lines after a paragraph's first. A new kind of block must be added here too, or
  // a paragraph right above would swallow it.
  return BLOCK_MARKER.test(line) || isHorizontalRule(line) || isTableRow(line)
}
