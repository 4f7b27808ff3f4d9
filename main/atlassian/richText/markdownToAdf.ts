import { type AdfDocument, type AdfNode, paragraph, textNodes } from './adf'
import { endOfRun, isFence, readHeading, readListItem, splitLines, takeCode } from './markdownLines'
import { isBlank } from './markdownParts'
import { parseList } from './parseList'

/**
 * Turns markdown into a document for Jira. Only its blocks count; emphasis and links stay characters. Jira checks
 * every document and refuses one with an empty text, or with a heading, rule or quote inside a quote.
 */
export function markdownToAdf(markdown: string): AdfDocument {
  return { type: 'doc', version: 1, content: orEmptyParagraph(parseBlocks(splitLines(markdown), false)) }
}

function parseBlocks(lines: readonly string[], isQuoted: boolean): AdfNode[] {
  const blocks: AdfNode[] = []
  let at = 0
  while (at < lines.length) {
    const line = lines[at]!
    const heading = readHeading(line)
    if (isBlank(line)) {
      at += 1
    } else if (isFence(line)) {
      const { code, next } = takeCode(lines, at)
      blocks.push(codeBlock(line.slice(3).trimEnd(), code))
      at = next
    } else if (heading) {
      const { level, text } = heading
      blocks.push(
        isQuoted ? paragraph([text]) : { type: 'heading', attrs: { level }, content: textNodes(text) },
      )
      at += 1
    } else if (isRule(line)) {
      blocks.push(isQuoted ? paragraph([line.trimEnd()]) : { type: 'rule' })
      at += 1
    } else if (isQuoteLine(line)) {
      const end = endOfRun(lines, at, isQuoteLine)
      const content = parseBlocks(withoutQuoteMarks(lines.slice(at, end)), true)
      if (isQuoted) blocks.push(...content)
      else blocks.push({ type: 'blockquote', content: orEmptyParagraph(content) })
      at = end
    } else if (readListItem(line)) {
      const end = endOfRun(lines, at, belongsToList)
      blocks.push(parseList(lines.slice(at, end)))
      at = end
    } else {
      const end = endOfRun(lines, at + 1, isParagraphLine)
      blocks.push(paragraph(lines.slice(at, end)))
      at = end
    }
  }
  return blocks
}

function orEmptyParagraph(blocks: AdfNode[]): AdfNode[] {
  return blocks.length > 0 ? blocks : [paragraph([])]
}

function codeBlock(info: string, code: string): AdfNode {
  const language = /^\S+$/.test(info) && { attrs: { language: info } }
  return { type: 'codeBlock', ...language, content: textNodes(code) }
}

function isRule(line: string): boolean {
  return /^(?:-{3,}|\*{3,}|_{3,})\s*$/.test(line)
}

function isQuoteLine(line: string): boolean {
  return line.startsWith('>')
}

/** A quote that holds nothing but another quote is that quote. */
function withoutQuoteMarks(lines: readonly string[]): string[] {
  let inner = lines.map(withoutQuoteMark)
  while (inner.every(isQuoteLine)) inner = inner.map(withoutQuoteMark)
  return inner
}

function withoutQuoteMark(line: string): string {
  return line.replace(/^>\s?/, '')
}

function belongsToList(line: string): boolean {
  return readListItem(line) !== undefined || /^\s{2,}\S/.test(line)
}

function isParagraphLine(line: string): boolean {
  const startsAnother =
    isBlank(line) ||
    isFence(line) ||
    isQuoteLine(line) ||
    isRule(line) ||
    readHeading(line) ||
    readListItem(line)
  return !startsAnother
}
