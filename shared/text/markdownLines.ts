export function splitLines(markdown: string): string[] {
  return markdown.replaceAll('\r\n', '\n').split('\n')
}

export function isBlank(text: string): boolean {
  return !/\S/.test(text)
}

/** The place of the first line from `at` on that does not belong. */
export function endOfRun(lines: readonly string[], at: number, belongs: (line: string) => boolean): number {
  let end = at
  while (end < lines.length && belongs(lines[end]!)) end += 1
  return end
}

export function indentOf(line: string): number {
  return line.length - line.trimStart().length
}

/** Takes away up to `blanks` blanks from the beginning of a line. */
export function outdent(line: string, blanks: number): string {
  return line.slice(Math.min(blanks, indentOf(line)))
}

const FENCE = /^\s*(`{3,})([^`]*)$/

export function isFence(line: string): boolean {
  return FENCE.test(line)
}

/** Whether a line holds nothing but a fence that is at least as long as the one that began the code. */
export function isClosingFence(line: string, fence: string): boolean {
  const [, opening = ''] = FENCE.exec(fence) ?? []
  const closing = line.trim()
  return closing.length >= opening.length && !/[^`]/.test(closing)
}

const closingsOf = new WeakMap<readonly string[], Uint32Array>()

/**
 * Tells for each line how long the longest closing fence is from there on. Otherwise, thousands of fences that nothing
 * closes would each be followed to the end of the text.
 */
function longestClosings(lines: readonly string[]): Uint32Array {
  const known = closingsOf.get(lines)
  if (known) return known
  const longest = new Uint32Array(lines.length + 1)
  for (let at = lines.length - 1; at >= 0; at -= 1) {
    const line = lines[at]!.trim()
    longest[at] = /[^`]/.test(line) ? longest[at + 1]! : Math.max(longest[at + 1]!, line.length)
  }
  closingsOf.set(lines, longest)
  return longest
}

/** The line that ends the code behind `fence`. Code that nobody ends takes every line that follows. */
export function endOfCode(lines: readonly string[], start: number, fence: string): number {
  const [, opening = ''] = FENCE.exec(fence) ?? []
  if (longestClosings(lines)[start]! < opening.length) return lines.length
  return endOfRun(lines, start, line => !isClosingFence(line, fence))
}

export function languageOf(fence: string): string | undefined {
  const [, , language = ''] = FENCE.exec(fence) ?? []
  return /^\S+\s*$/.test(language) ? language.trimEnd() : undefined
}

const LIST_ITEM = /^(\s*)(?:[-*]|(\d{1,9})\.)\s+(.*)$/s

export interface ListItemLine {
  /** How many blanks stand before the marker. */
  indent: number
  number?: number
  text: string
}

export function readListItem(line: string): ListItemLine | undefined {
  const [, blanks, number, text] = LIST_ITEM.exec(line) ?? []
  if (blanks === undefined) return undefined
  return { indent: blanks.length, number: number === undefined ? undefined : Number(number), text: text! }
}
