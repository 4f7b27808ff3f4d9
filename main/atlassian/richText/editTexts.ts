import { isBlank, readListItem, splitLines } from '../../../shared/text/markdownLines'
import type { AdfNode } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { mapTexts } from './mapTexts'
import { joinBlocks } from './markdownParts'
import { TRACE_MARK, traceMarks, withoutTraceMarks } from './traceMarks'

/** A line of one text of the nodes, and where it stands in a line of their markdown. */
interface Stretch {
  text: number
  line: number
  start: number
  end: number
}

/**
 * The nodes with the user's corrections put into the texts in which they were made, so that all else about the nodes
 * stays. Nothing when a change goes beyond a text, or may be meant as markdown.
 */
export function editTexts(nodes: readonly AdfNode[], edited: string): AdfNode[] | undefined {
  const before = splitLines(render(nodes))
  const after = splitLines(edited.trim())
  if (after.length !== before.length) return undefined
  const { texts, stretches } = traceTexts(nodes, before)
  const changed = before.every((line, place) => {
    const now = after[place]!
    return now === line || correct(texts, stretches[place]!, line, now)
  })
  if (!changed) return undefined
  let next = 0
  return mapTexts(nodes, () => texts[next++]!.join('\n'))
}

function render(nodes: readonly AdfNode[]): string {
  return joinBlocks(nodes.map(adfNodeToMarkdown)).trim()
}

/** Puts the change of one line into its text. False when it lies in none. */
function correct(texts: string[][], stretches: readonly Stretch[], before: string, after: string): boolean {
  const shorter = Math.min(before.length, after.length)
  let start = 0
  while (start < shorter && before[start] === after[start]) start += 1
  let rest = 0
  while (rest < shorter - start && before.at(-1 - rest) === after.at(-1 - rest)) rest += 1
  const end = before.length - rest
  const typed = after.slice(start, after.length - rest)
  const found = stretches.find(stretch => stretch.start <= start && end <= stretch.end)
  if (!found || /[`*~[\]<>|]/.test(typed) || beginsOtherwise(before, after)) return false
  const lines = texts[found.text]!
  const written = before.slice(found.start, found.end)
  const changed = before.slice(found.start, start) + typed + before.slice(end, found.end)
  const text = lines[found.line]!
  // In a table, "|" has a backslash before it. Blanks at the ends may not have been written.
  const isEscaped = !text.includes(written)
  const own = isEscaped ? written.replaceAll('\\|', '|') : written
  const at = text.indexOf(own)
  if (at < 0) return false
  const now = isEscaped ? changed.replaceAll('\\|', '|') : changed
  lines[found.line] = text.slice(0, at) + now + text.slice(at + own.length)
  return true
}

/** "- " before a sentence is meant as a list. */
function beginsOtherwise(before: string, after: string): boolean {
  const now = beginning(after)
  return now !== undefined && now !== beginning(before)
}

function beginning(line: string): string | undefined {
  const text = line.replace(/^[\s>]+/, '')
  if (readListItem(text)) return 'item'
  return /^(#{1,6}\s|`{3}|(?:-{3,}|\*{3,}|_{3,})\s*$)/.exec(text)?.[0]
}

interface TracedLine {
  text: number
  line: number
  /** Blanks at the ends stay outside the marks, since they decide how a text is written. */
  lead: string
  trail: string
}

/** Finds out where each text stands in the markdown: writes it once more with marks around every text. */
function traceTexts(nodes: readonly AdfNode[], lines: readonly string[]) {
  const texts: string[][] = []
  const traced: TracedLine[] = []
  const marked = mapTexts(nodes, (text, { isFirst, isLast, isMarked }) => {
    const own = text.split('\n')
    texts.push(own)
    const trace = (written: string, line: number) => {
      if (isBlank(written)) return written
      const isAlone = isMarked || own.length > 1
      const lead = isFirst || isAlone ? written.slice(0, -written.trimStart().length) : ''
      const trail = isLast || isAlone ? written.slice(written.trimEnd().length) : ''
      traced.push({ text: texts.length - 1, line, lead, trail })
      const inner = written.slice(lead.length, written.length - trail.length)
      return lead + traceMarks(traced.length - 1, inner) + trail
    }
    return own.map(trace).join('\n')
  })
  const stretches = splitLines(render(marked)).map((line, place) => readTrace(line, lines[place], traced))
  return { texts, stretches }
}

function readTrace(marked: string, line: string | undefined, traced: readonly TracedLine[]): Stretch[] {
  // Written otherwise with marks than without them, it tells nothing.
  if (withoutTraceMarks(marked) !== line) return []
  const stretches: Stretch[] = []
  let marks = 0
  let trail = ''
  for (const { index, 0: mark, 1: number } of marked.matchAll(TRACE_MARK)) {
    const at = index - marks
    marks += mark.length
    if (number) {
      const { lead, ...own } = traced[Number(number)]!
      const start = line.endsWith(lead, at) ? at - lead.length : at
      stretches.push({ text: own.text, line: own.line, start, end: at })
      trail = own.trail
    } else {
      stretches.at(-1)!.end = line.startsWith(trail, at) ? at + trail.length : at
    }
  }
  return stretches
}
