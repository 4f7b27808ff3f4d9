import { isBlank } from '../../../shared/text/markdownLines'
import { withoutTraceMarks } from './traceMarks'

/** Confluence refuses a page for one of them. */
export function withoutControlCharacters(text: string): string {
  return text.replace(/(?![\t\n\r])\p{Cc}|\p{Cs}|[\uFFFE\uFFFF]/gu, '')
}

/** Blocks stand apart by an empty line; those without text are left out. */
export function joinBlocks(blocks: readonly string[]): string {
  return blocks.filter(block => !isBlank(block)).join('\n\n')
}

/** The fence is longer than any in the code. */
export function codeBlock(language: string, code: string): string {
  const longest = Math.max(2, ...Array.from(code.matchAll(/^\s*(`{3,})/gm), ([, marks]) => marks!.length))
  const fence = '`'.repeat(longest + 1)
  return `${fence}${language}\n${code}\n${fence}`
}

/** Puts further lines under the first. */
export function indentLines(text: string, indent: string): string {
  return text.includes('\n') ? text.replace(/\n(?=[^\n])/g, `\n${indent}`) : text
}

/** Marks do not work next to white space, so that of the text's ends goes outside them. */
export function markBetweenBlanks(text: string, write: (inner: string) => string): string {
  const inner = text.trim()
  if (inner === text) return write(inner)
  const start = text.length - text.trimStart().length
  return `${text.slice(0, start)}${write(inner)}${inner && text.slice(start + inner.length)}`
}

export function quote(text: string): string {
  return `> ${text.replace(/\n/g, '\n> ')}`
}

/** An information panel or the like. */
export function titledQuote(title: string, text: string): string {
  return quote(`**${title}:** ${text}`)
}

export function taskLine(indent: string, isDone: boolean, text: string): string {
  return `${indent}- [${isDone ? 'x' : ' '}] ${indentLines(text, `${indent}  `)}`
}

export function tableCell(text: string): string {
  return text.replace(/\n+/g, ' ').replaceAll('|', '\\|').trim()
}

/** Thousands of short rows under a wide one would be filled up to a thousand times the length of their page. */
const MOST_FILLED_CELLS = 100_000

/** The first row is the header, whatever its cells are. */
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

/** Where a link leads, as markdown can hold it: a ")" would end it there. */
export function linkTarget(href: string): string {
  return href.replaceAll(')', '%29').replace(/\s/g, encodeURIComponent)
}

/** A single "*" beside a letter is a character: see `findInlineForms`. */
export function touchesLetters(before: string, inner: string, after = ''): boolean {
  const [start, own, end] = [before, inner, after].map(withoutTraceMarks) as [string, string, string]
  return (
    (/[\p{L}\p{N}]$/u.test(start) && /^[^\s*]/.test(own)) ||
    (/^[\p{L}\p{N}]/u.test(end) && /[^\s*]$/.test(own))
  )
}
