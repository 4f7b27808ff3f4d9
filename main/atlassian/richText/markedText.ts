import { type ForeignNode, isRecord } from './adf'
import { linkTarget, markBetweenBlanks, touchesLetters } from './markdownParts'

/** What stands before and behind a marked text. */
type Mark = readonly [opening: string, closing: string]

const MARKS: Record<string, Mark> = { strong: ['**', '**'], em: ['*', '*'], strike: ['~~', '~~'] }

interface MarkedText {
  text: string
  /** The outermost first. */
  marks: Mark[]
}

/** The texts that follow one another in a line. What they share in marks is written around all of them. */
export function markedText(nodes: readonly ForeignNode[]): string {
  return write(nodes.map(readText), 0)
}

function readText({ text, marks }: ForeignNode): MarkedText {
  const written = typeof text === 'string' ? text : ''
  if (!Array.isArray(marks)) return { text: written, marks: [] }
  const known = marks.filter(isRecord)
  // Inside code, marks would be characters.
  const isCode = known.some(({ type }) => type === 'code') && !written.includes('`')
  const around = known.flatMap(mark => {
    const target = targetOf(mark)
    const written = target ? (['[', `](${target})`] as const) : MARKS[String(mark.type)]
    return written ? [written] : []
  })
  return { text: written, marks: [...around.reverse(), ...(isCode ? [['`', '`'] as const] : [])] }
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
    let end = at + 1
    while (end < texts.length && texts[end]!.marks[depth]?.join() === mark?.join()) end += 1
    const group = texts.slice(at, end)
    if (mark) {
      const inner = write(group, depth + 1)
      const next = texts[end]
      const isRead =
        mark !== MARKS.em || !touchesLetters(written, inner, next?.marks[depth] ? '' : next?.text)
      written += isRead ? markBetweenBlanks(inner, text => text && mark.join(text)) : inner
    } else {
      written += group.map(({ text }) => text).join('')
    }
    at = end
  }
  return written
}
