import { endOfRun, isFence, readHeading, readListItem, splitLines, takeCode } from './markdownLines'
import { isBlank } from './markdownParts'

/** Turns markdown into the body of a Confluence page. Only its blocks count; emphasis and links stay characters. */
export function markdownToStorage(markdown: string): string {
  const lines = splitLines(markdown)
  const elements: string[] = []
  let at = 0
  while (at < lines.length) {
    const line = lines[at]!
    const heading = readHeading(line)
    if (isBlank(line)) {
      at += 1
    } else if (isFence(line)) {
      const { code, next } = takeCode(lines, at)
      elements.push(`<pre>${escapeXml(code)}</pre>`)
      at = next
    } else if (heading) {
      elements.push(`<h${heading.level}>${escapeXml(heading.text)}</h${heading.level}>`)
      at += 1
    } else {
      const isItem = readListItem(line) !== undefined
      const end = endOfRun(lines, at + 1, isItem ? line => readListItem(line) !== undefined : isParagraphLine)
      const taken = lines.slice(at, end)
      elements.push(isItem ? list(taken) : `<p>${taken.map(escapeXml).join('<br/>')}</p>`)
      at = end
    }
  }
  return elements.join('')
}

function list(lines: readonly string[]): string {
  const items = lines.map(line => readListItem(line)!)
  const tag = items[0]!.isNumbered ? 'ol' : 'ul'
  return `<${tag}>${items.map(({ text }) => `<li>${escapeXml(text)}</li>`).join('')}</${tag}>`
}

function isParagraphLine(line: string): boolean {
  return !isBlank(line) && !isFence(line) && !readHeading(line) && !readListItem(line)
}

function escapeXml(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}
