const FENCE = '```'

export function isBlank(text: string): boolean {
  return !/\S/.test(text)
}

/** Blocks stand apart by an empty line; those without text are left out. */
export function joinBlocks(blocks: readonly string[]): string {
  return blocks.filter(block => !isBlank(block)).join('\n\n')
}

export function codeBlock(language: string, code: string): string {
  return `${FENCE}${language}\n${code}\n${FENCE}`
}

export function quote(text: string): string {
  return `> ${text.replace(/\n/g, '\n> ')}`
}

/** An information panel or the like. */
export function titledQuote(title: string, text: string): string {
  return quote(`**${title}:** ${text}`)
}

export function taskLine(indent: string, isDone: boolean, text: string): string {
  return `${indent}- [${isDone ? 'x' : ' '}] ${text}`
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
