import { type ForeignNode, isRecord } from './adf'
import { linkTarget, markBetweenBlanks, touchesLetters } from './markdownParts'

/** What markdown writes before and behind a marked text. */
interface Mark {
  opening: string
  closing: string
}

const MARKS: Record<string, Mark> = {
  strong: { opening: '**', closing: '**' },
  em: { opening: '*', closing: '*' },
  strike: { opening: '~~', closing: '~~' },
}
const CODE: Mark = { opening: '`', closing: '`' }

interface MarkedText {
  text: string
  /** The marks around the text, the outermost first. */
  marks: readonly Mark[]
}

/** Writes texts that follow one another in a line. Marks that they share are written once, around all of them. */
export function markedText(nodes: readonly ForeignNode[]): string {
  return write(nodes.map(readText), 0)
}

const UNMARKED: readonly Mark[] = []

function readText({ text, marks }: ForeignNode): MarkedText {
  const written = typeof text === 'string' ? text : ''
  if (!Array.isArray(marks) || marks.length === 0) return { text: written, marks: UNMARKED }
  const around: Mark[] = []
  let isCode = false
  for (const mark of marks.filter(isRecord)) {
    const target = targetOf(mark)
    const known = target ? { opening: '[', closing: `](${target})` } : MARKS[String(mark.type)]
    if (known) around.unshift(known)
    // Inside code, marks would be characters.
    else if (mark.type === 'code') isCode = !written.includes('`')
  }
  return { text: written, marks: isCode ? [...around, CODE] : around }
}

/** Where a mark leads, if it is a link. */
export function targetOf({ type, attrs }: ForeignNode): string | undefined {
  const href = type === 'link' && isRecord(attrs) ? attrs.href : undefined
  return typeof href === 'string' && href ? linkTarget(href) : undefined
}

/** Writes texts with their marks from `depth` on. Those further out are written already. */
function write(texts: readonly MarkedText[], depth: number): string {
  let written = ''
  let at = 0
  while (at < texts.length) {
    const mark = texts[at]!.marks[depth]
    if (!mark) {
      written += texts[at]!.text
      at += 1
      continue
    }
    let end = at + 1
    while (texts[end]?.marks[depth]?.closing === mark.closing) end += 1
    const inner = write(texts.slice(at, end), depth + 1)
    const next = texts[end]
    // Between letters, the "*" of an emphasis would be read as a character.
    const isRead = mark !== MARKS.em || !touchesLetters(written, inner, next?.marks[depth] ? '' : next?.text)
    written += isRead ? markBetweenBlanks(inner, text => text && mark.opening + text + mark.closing) : inner
    at = end
  }
  return written
}
