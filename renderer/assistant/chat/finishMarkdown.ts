const TABLE_ROW = /^\s*\|/
/** Of a list, a heading or a quote whose first word is to come. */
const LONE_MARK = /^\s*(?:[-*+>]|#+|\d+\.?)\s*$/
const OPEN_LINK = /\[([^\]]+)\]\([^)]*$/

/**
 * A text that is still being written, without the marks that would stand in it until their other half has come: a
 * table grows by whole rows, and bold text is bold from its first letter.
 */
export function finishMarkdown(text: string): string {
  const lines = text.split('\n')
  const last = lines.pop()!
  if (isInCode(lines)) return text
  if (TABLE_ROW.test(last)) {
    // A row above alone may be a heading whose rule is to come.
    if (TABLE_ROW.test(lines.at(-1) ?? '') && !TABLE_ROW.test(lines.at(-2) ?? '')) lines.pop()
    return lines.join('\n')
  }
  if (LONE_MARK.test(last)) return lines.join('\n')
  return [...lines, closeMarks(last.replace(OPEN_LINK, '$1'))].join('\n')
}

function isInCode(lines: readonly string[]): boolean {
  return lines.filter(line => /^\s*```/.test(line)).length % 2 === 1
}

const EMPHASIS = /(^|[^*])\*[^*\s][^*]*/

function closeMarks(line: string): string {
  if (count(line, '`') % 2) return line.endsWith('`') ? line.slice(0, -1) : `${line}\``
  // Half of a mark says nothing yet.
  const written = ends(line, /(^|[^*])\*/) && !ends(line, EMPHASIS, '\\*') ? line.slice(0, -1) : line
  if (count(written, '**') % 2)
    return written.endsWith('**') ? written.slice(0, -2) : `${written.trimEnd()}**`
  return ends(written, EMPHASIS) ? `${written.trimEnd()}*` : written
}

function ends(line: string, pattern: RegExp, rest = ''): boolean {
  return new RegExp(`${pattern.source}${rest}$`).test(line)
}

function count(text: string, mark: string): number {
  return text.split(mark).length - 1
}
