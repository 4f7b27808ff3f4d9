import { isBlank } from '../../../shared/text/markdownLines'
import { withoutTraceMarks } from './traceMarks'

/** Drops characters for one of which Confluence would refuse a whole page. */
export function withoutControlCharacters(text: string): string {
  return text.replace(/(?![\t\n\r])\p{Cc}|\p{Cs}|[\uFFFE\uFFFF]/gu, '')
}

/** Puts an empty line between blocks, and leaves out those without text. */
export function joinBlocks(blocks: readonly string[]): string {
  return blocks.filter(block => !isBlank(block)).join('\n\n')
}

/** Puts code between fences that are longer than any in the code. */
export function codeBlock(language: string, code: string): string {
  const longest = Math.max(2, ...Array.from(code.matchAll(/^\s*(`{3,})/gm), ([, marks]) => marks!.length))
  const fence = '`'.repeat(longest + 1)
  return `${fence}${language}\n${code}\n${fence}`
}

/** Moves all lines but the first further in. */
export function indentLines(text: string, indent: string): string {
  return text.includes('\n') ? text.replace(/\n(?=[^\n])/g, `\n${indent}`) : text
}

/** Writes a text between marks. White space at its ends goes outside them, since marks don't work next to it. */
export function markBetweenBlanks(text: string, write: (inner: string) => string): string {
  const inner = text.trim()
  if (inner === text) return write(inner)
  const start = text.length - text.trimStart().length
  return `${text.slice(0, start)}${write(inner)}${inner && text.slice(start + inner.length)}`
}

export function quote(text: string): string {
  return `> ${text.replace(/\n/g, '\n> ')}`
}

/** A quote with a title, for an information panel or the like. */
export function titledQuote(title: string, text: string): string {
  return quote(`**${title}:** ${text}`)
}

export function taskLine(indent: string, isDone: boolean, text: string): string {
  return `${indent}- [${isDone ? 'x' : ' '}] ${indentLines(text, `${indent}  `)}`
}

export function tableCell(text: string): string {
  return text.replace(/\n+/g, ' ').replaceAll('|', '\\|').trim()
}

/**
 * Larger tables keep rows of different lengths. Filled up, thousands of short rows under a wide one could be a thousand
 * times as long as their page.
 */
const MOST_FILLED_CELLS = 100_000

/** Writes a table. Its first row becomes the header, whatever its cells are. */
export function table(rows: readonly string[][]): string {
  const width = rows.reduce((widest, { length }) => Math.max(widest, length), 0)
  const isFilled = width * rows.length <= MOST_FILLED_CELLS
  const line = (cells: string[]) => `| ${cells.join(' | ')} |`
  const filled = rows.map(row =>
    line(isFilled ? [...row, ...Array<string>(width - row.length).fill('')] : row),
  )
  if (filled.length > 0) filled.splice(1, 0, line(Array<string>(width).fill('---')))
  return filled.join('\n')
}

/** The target of a link as it can stand in markdown, where a ")" would end it. */
export function linkTarget(href: string): string {
  return href.replaceAll(')', '%29').replace(/\s/g, encodeURIComponent)
}

/**
 * Whether the "*" of an emphasis would stand between two letters. There it is read as a character: see
 * `findInlineForms`.
 */
export function touchesLetters(before: string, inner: string, after = ''): boolean {
  const start = withoutTraceMarks(before)
  const own = withoutTraceMarks(inner)
  const end = withoutTraceMarks(after)
  return (
    (/[\p{L}\p{N}]$/u.test(start) && /^[^\s*]/.test(own)) ||
    (/^[\p{L}\p{N}]/u.test(end) && /[^\s*]$/.test(own))
  )
}
