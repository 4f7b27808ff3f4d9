import { diffLines } from '../../../shared/text/diffLines'
import { isBlank, readListItem, splitLines } from '../../../shared/text/markdownLines'
import type { AdfNode } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { mapTexts } from './mapTexts'
import { joinBlocks } from './markdownParts'
import { TRACE_MARK, traceMarks, withoutTraceMarks } from './traceMarks'

/** Where a line of one of the nodes' texts stands in a line of their markdown. */
interface Stretch {
  /** The place of the text among all texts of the nodes. */
  text: number
  /** The place of the line in that text. */
  line: number
  start: number
  end: number
}

/**
 * Puts the user's corrections into those texts of the nodes in which they were made, so that all else about the nodes
 * stays. Returns nothing when a change goes beyond a text, or may be meant as markdown.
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

/** Puts the changes of one line into their texts. False when a change lies in none of them. */
function correct(texts: string[][], stretches: readonly Stretch[], before: string, after: string): boolean {
  if (beginsOtherwise(before, after)) return false
  const whole = findChange(before, after)
  const changes = holdChange(stretches, before, whole)
    ? [whole]
    : findWords(before.slice(whole.start, whole.end), whole.typed, whole.start)
  const held = changes.map(change => holdChange(stretches, before, change))
  if (!held.every(change => change !== undefined)) return false
  for (const stretch of new Set(held.map(({ stretch }) => stretch))) {
    const own = held.filter(change => change.stretch === stretch)
    if (!rewrite(texts[stretch.text]!, stretch, before, own)) return false
  }
  return true
}

/** A change of a line: `typed` takes the place of what stood from `start` to `end`. */
interface Change {
  start: number
  end: number
  typed: string
}

/** A change that lies within one text. */
interface HeldChange extends Change {
  stretch: Stretch
}

/** Finds the change from the first to the last letter that differs. */
function findChange(before: string, after: string): Change {
  const shorter = Math.min(before.length, after.length)
  let start = 0
  while (start < shorter && before[start] === after[start]) start += 1
  let rest = 0
  while (rest < shorter - start && before.at(-1 - rest) === after.at(-1 - rest)) rest += 1
  return { start, end: before.length - rest, typed: after.slice(start, after.length - rest) }
}

/** Finds each changed word by itself in a stretch that was changed in several places. It begins at `start`. */
function findWords(before: string, after: string, start: number): Change[] {
  const changes: Change[] = []
  let at = start
  let isOpen = false
  for (const { type, text } of diffLines(splitWords(before), splitWords(after))) {
    if (type !== 'same' && !isOpen) changes.push({ start: at, end: at, typed: '' })
    isOpen = type !== 'same'
    if (type === 'added') changes.at(-1)!.typed += text
    else at += text.length
    if (type === 'removed') changes.at(-1)!.end = at
  }
  return changes
}

function splitWords(text: string): string[] {
  return text.match(/[\p{L}\p{M}\p{N}]+|./gsu) ?? []
}

/**
 * Finds the text that a change lies in. If need be, the change moves along the line to where it comes to the same:
 * "a " typed before "a b" is also " a" typed after the first "a".
 */
function holdChange(stretches: readonly Stretch[], line: string, change: Change): HeldChange | undefined {
  if (/[`*~[\]<>|]/.test(change.typed)) return undefined
  for (const move of [moveLeft, moveRight])
    for (let moved: Change | undefined = change; moved; moved = move(line, moved)) {
      const { start, end } = moved
      const stretch = stretches.find(text => text.start <= start && end <= text.end)
      if (stretch) return { ...moved, stretch }
    }
  return undefined
}

/** The change that begins one letter earlier and leads to the same line, if there is one. */
function moveLeft(line: string, { start, end, typed }: Change): Change | undefined {
  const previous = line[start - 1]
  const isSame = typed ? start === end && previous === typed.at(-1) : previous === line[end - 1]
  if (previous === undefined || !isSame) return undefined
  return { start: start - 1, end: end - 1, typed: typed && previous + typed.slice(0, -1) }
}

/** The change that begins one letter later and leads to the same line, if there is one. */
function moveRight(line: string, { start, end, typed }: Change): Change | undefined {
  const next = line[end]
  const isSame = typed ? start === end && next === typed[0] : next === line[start]
  if (next === undefined || !isSame) return undefined
  return { start: start + 1, end: end + 1, typed: typed && typed.slice(1) + next }
}

/** Writes changes into the line of a text. False when the markdown writes that line otherwise, or two changes meet. */
function rewrite(lines: string[], stretch: Stretch, before: string, changes: readonly Change[]): boolean {
  let changed = ''
  let at = stretch.start
  for (const { start, end, typed } of changes) {
    if (start < at) return false
    changed += before.slice(at, start) + typed
    at = end
  }
  changed += before.slice(at, stretch.end)
  const text = lines[stretch.line]!
  const written = before.slice(stretch.start, stretch.end)
  // The markdown of a table has a backslash before each "|", and may lack the blanks at the ends of a text.
  const isEscaped = !text.includes(written)
  const own = isEscaped ? written.replaceAll('\\|', '|') : written
  const place = text.indexOf(own)
  if (place < 0) return false
  const now = isEscaped ? changed.replaceAll('\\|', '|') : changed
  lines[stretch.line] = text.slice(0, place) + now + text.slice(place + own.length)
  return true
}

/** Whether a line now begins with other markdown than before: "- " typed before a sentence is meant as a list. */
function beginsOtherwise(before: string, after: string): boolean {
  const now = beginning(after)
  return now !== undefined && now !== beginning(before)
}

function beginning(line: string): string | undefined {
  const text = line.replace(/^[\s>]+/, '')
  if (readListItem(text)) return 'item'
  return /^(#{1,6}\s|`{3}|(?:-{3,}|\*{3,}|_{3,})\s*$)/.exec(text)?.[0]
}

/** A line of a text that was written between marks, to be found again. */
interface TracedLine {
  text: number
  line: number
  /** The blanks at the line's ends. They stay outside the marks, since they decide how a text is written. */
  lead: string
  trail: string
}

/** Finds out where each text stands in the markdown, by writing that once more with marks around every text. */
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
  // If the marks have changed how the line is written, nothing can be told from it.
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
