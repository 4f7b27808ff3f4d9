import { isBlank } from './markdownParts'

export function splitLines(markdown: string): string[] {
  return markdown.replaceAll('\r\n', '\n').split('\n')
}

export function isFence(line: string): boolean {
  return line.startsWith('```')
}

export function isClosingFence(line: string): boolean {
  return isFence(line) && isBlank(line.slice(3))
}

/** A code block whose fence opens at `at`. One that nobody closes takes every line that follows. */
export function takeCode(lines: readonly string[], at: number): { code: string; next: number } {
  let end = at + 1
  while (end < lines.length && !isClosingFence(lines[end]!)) end += 1
  return { code: lines.slice(at + 1, end).join('\n'), next: end + 1 }
}

/** The first line at or after `at` that does not belong. */
export function endOfRun(lines: readonly string[], at: number, belongs: (line: string) => boolean): number {
  let end = at
  while (end < lines.length && belongs(lines[end]!)) end += 1
  return end
}

const HEADING = /^(#{1,6})\s+(.*)$/s

export function readHeading(line: string): { level: number; text: string } | undefined {
  const [, marks, text] = HEADING.exec(line) ?? []
  return marks === undefined ? undefined : { level: marks.length, text: text! }
}

const LIST_ITEM = /^(\s*)(?:[-*]|(\d+)\.)\s+(.*)$/s

export interface ListItemLine {
  /** How many blanks stand before the marker. */
  indent: number
  isNumbered: boolean
  text: string
}

export function readListItem(line: string): ListItemLine | undefined {
  const [, blanks, number, text] = LIST_ITEM.exec(line) ?? []
  if (blanks === undefined) return undefined
  return { indent: blanks.length, isNumbered: number !== undefined, text: text! }
}
