import { type ForeignNode, isRecord } from './adf'
import { linkTarget, markBetweenBlanks, touchesLetters } from './markdownParts'

/** What stands before and behind a marked text. */
type Mark = readonly [opening: string, closing: string]

const MARKS: Record<string, Mark> = { strong: ['**', '**'], em: ['*', '*'], strike: ['~~', '~~'] }

const CODE: Mark = ['`', '`']

interface MarkedText {
  text: string
  /** The outermost first. */
  marks: readonly Mark[]
}

/** The texts that follow one another in a line. What they share in marks is written around all of them. */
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
    const known = target ? (['[', `](${target})`] as const) : MARKS[String(mark.type)]
    if (known) around.unshift(known)
    // Inside code, marks would be characters.
    else if (mark.type === 'code') isCode = !written.includes('`')
  }
  return { text: written, marks: isCode ? [...around, CODE] : around }
}

/** Of a mark, if it is a link. */
export function targetOf({ type, attrs }: ForeignNode): string | undefined {
  const href = type === 'link' && isRecord(attrs) ? attrs.href : undefined
  return typeof href === 'string' && href ? linkTarget(href) : undefined
}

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
    while (texts[end]?.marks[depth]?.[1] === mark[1]) end += 1
    const inner = write(texts.slice(at, end), depth + 1)
    const next = texts[end]
    const isRead = mark !== MARKS.em || !touchesLetters(written, inner, next?.marks[depth] ? '' : next?.text)
    written += isRead ? markBetweenBlanks(inner, text => text && mark.join(text)) : inner
    at = end
  }
  return written
}
