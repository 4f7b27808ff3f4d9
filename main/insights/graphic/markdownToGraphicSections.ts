import type { GraphicLayout } from './layout'

/** How much longer the lines of plain text are: they aren't indented. */
export const BODY_CHARS = 6

export interface GraphicLine {
  kind: 'subheading' | 'bullet' | 'bulletContinuation' | 'numbered' | 'numberedContinuation' | 'body'
  /** An empty one is a space between two paragraphs. */
  text: string
}

export interface GraphicSection {
  title: string
  lines: GraphicLine[]
}

/** One section for each heading down to the third level. */
export function markdownToGraphicSections(
  markdown: string,
  { lineChars, maxSections }: Pick<GraphicLayout, 'lineChars' | 'maxSections'>,
): GraphicSection[] {
  const sections: GraphicSection[] = []
  let current: GraphicSection = { title: 'Executive summary', lines: [] }
  const hasText = () => current.lines.some(({ text }) => text)
  for (const line of markdown
    .replaceAll('\r\n', '\n')
    .split('\n')
    .map(text => text.trim())) {
    const title = /^#{1,3}\s+(.*)$/.exec(line)?.[1]
    if (title === undefined) {
      current.lines.push(...readLine(line, lineChars))
      continue
    }
    if (hasText()) sections.push(current)
    current = { title: cleanMarkdown(title), lines: [] }
  }
  if (hasText() || !sections.length) sections.push(current)
  return sections.slice(0, maxSections)
}

function readLine(line: string, lineChars: number): GraphicLine[] {
  if (!line) return [{ kind: 'body', text: '' }]
  const [, marker = '', rest = ''] = /^(#{4,6}|[-*]|\d+[.)])\s+(.*)$/.exec(line) ?? []
  if (!marker) return toLines('body', 'body', wrapText(cleanMarkdown(line), lineChars + BODY_CHARS))
  if (marker.startsWith('#'))
    return toLines('subheading', 'body', wrapText(cleanMarkdown(rest), lineChars - 8))
  const wrapped = wrapText(cleanMarkdown(rest), lineChars)
  if (marker === '-' || marker === '*') return toLines('bullet', 'bulletContinuation', wrapped)
  const [first, ...others] = wrapped
  return toLines('numbered', 'numberedContinuation', [`${marker.slice(0, -1)}. ${first}`, ...others])
}

function toLines(first: GraphicLine['kind'], further: GraphicLine['kind'], texts: string[]): GraphicLine[] {
  return texts.map((text, index) => ({ kind: index ? further : first, text }))
}

/** The text without its marks. */
export function cleanMarkdown(text: string): string {
  return text
    .replaceAll(/`([^`]*)`/g, '$1')
    .replaceAll(/\*\*([^*]+)\*\*/g, '$1')
    .replaceAll(/\*([^*]+)\*/g, '$1')
    .replaceAll(/_{1,2}([^_]+)_{1,2}/g, '$1')
    .replaceAll(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replaceAll(/\s+/g, ' ')
    .trim()
}

/** A longer word stands alone on its line, unbroken. */
export function wrapText(text: string, max: number): string[] {
  const lines: string[] = []
  let line = ''
  for (const word of text.split(/\s+/).filter(Boolean)) {
    if (line && line.length + 1 + word.length > max) {
      lines.push(line)
      line = word
    } else line = line ? `${line} ${word}` : word
  }
  return [...lines, line]
}
