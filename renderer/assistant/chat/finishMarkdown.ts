const TABLE_ROW = /^\s*\|/
/** The mark of a list item, a heading or a quote whose first word hasn't come yet. */
const LONE_MARK = /^\s*(?:[-*+>]|#+|\d+\.?)\s*$/
const OPEN_LINK = /\[([^\]]+)\]\([^)]*$/

/**
 * Makes complete Markdown of a text that is still being written, so that no half of a mark is shown as it stands: a
 * table grows by whole rows, and bold text is bold from its first letter.
 */
export function finishMarkdown(text: string): string {
  const lines = text.split('\n')
  const last = lines.pop()!
  if (isInCode(lines)) return text
  if (TABLE_ROW.test(last)) {
    // A single complete row is the table's head. It makes no table until the line below it is complete, too.
    const hasOnlyHead = TABLE_ROW.test(lines.at(-1) ?? '') && !TABLE_ROW.test(lines.at(-2) ?? '')
    if (hasOnlyHead) lines.pop()
    return lines.join('\n')
  }
  if (LONE_MARK.test(last)) return lines.join('\n')
  return [...lines, closeMarks(last.replace(OPEN_LINK, '$1'))].join('\n')
}

function isInCode(lines: readonly string[]): boolean {
  return lines.filter(line => /^\s*```/.test(line)).length % 2 === 1
}

const ENDS_IN_SINGLE_STAR = /(^|[^*])\*$/
const ENDS_IN_OPEN_EMPHASIS = /(^|[^*])\*[^*\s][^*]*$/
const ENDS_IN_CLOSED_EMPHASIS = /(^|[^*])\*[^*\s][^*]*\*$/

/** Closes code, bold text and emphasis that are still open at the end of the line. */
function closeMarks(line: string): string {
  if (count(line, '`') % 2) return line.endsWith('`') ? line.slice(0, -1) : `${line}\``
  // A star that closes nothing may be the first half of a "**".
  const hasHalfMark = ENDS_IN_SINGLE_STAR.test(line) && !ENDS_IN_CLOSED_EMPHASIS.test(line)
  const written = hasHalfMark ? line.slice(0, -1) : line
  if (count(written, '**') % 2)
    return written.endsWith('**') ? written.slice(0, -2) : `${written.trimEnd()}**`
  return ENDS_IN_OPEN_EMPHASIS.test(written) ? `${written.trimEnd()}*` : written
}

function count(text: string, mark: string): number {
  return text.split(mark).length - 1
}
