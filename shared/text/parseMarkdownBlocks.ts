import {
  endOfCode,
  endOfRun,
  indentOf,
  isBlank,
  isFence,
  type ListItemLine,
  languageOf,
  outdent,
  readListItem,
  splitLines,
} from './markdownLines'

export type MarkdownBlock =
  | { type: 'paragraph'; text: string }
  | { type: 'heading'; level: number; text: string }
  | { type: 'code'; language?: string; text: string }
  | { type: 'table'; header: string[]; rows: string[][] }
  /** `panel` is the kind of panel, where the quote is one. */
  | { type: 'quote'; panel?: string; blocks: MarkdownBlock[] }
  | { type: 'bullets'; items: MarkdownBlock[][] }
  | { type: 'numbers'; start: number; items: MarkdownBlock[][] }
  | { type: 'tasks'; items: MarkdownTask[] }
  | { type: 'rule' }

export interface MarkdownTask {
  isDone: boolean
  /** The task's paragraphs, and the tasks below it. */
  blocks: MarkdownBlock[]
}

type Place = 'page' | 'quote' | 'panel' | 'item' | 'task'

/**
 * What may stand where. Jira refuses a whole document for one block in a wrong place, so such lines are sent to it as
 * text, and shown as text here.
 */
const ALLOWED: Record<Place, readonly MarkdownBlock['type'][]> = {
  page: ['heading', 'code', 'table', 'quote', 'bullets', 'numbers', 'tasks', 'rule'],
  quote: ['code', 'bullets', 'numbers'],
  panel: ['heading', 'code', 'bullets', 'numbers', 'tasks', 'rule'],
  item: ['code', 'bullets', 'numbers', 'tasks'],
  task: ['tasks'],
}

/** Cuts a text into blocks by a small grammar of lines, in which every line finds a place. */
export function parseMarkdownBlocks(content: string): MarkdownBlock[] {
  return parseBlocks(splitLines(content), 'page')
}

interface ReadBlock {
  block: MarkdownBlock
  /** The place of the first line after the block. */
  next: number
}

function parseBlocks(lines: readonly string[], place: Place): MarkdownBlock[] {
  const blocks: MarkdownBlock[] = []
  let at = 0
  while (at < lines.length) {
    if (isBlank(lines[at]!)) {
      at += 1
      continue
    }
    const { block, next } = readBlock(lines, at, place) ?? readParagraph(lines, at, place)
    blocks.push(block)
    at = next
  }
  return blocks
}

function readBlock(lines: readonly string[], at: number, place: Place): ReadBlock | undefined {
  const line = lines[at]!
  const next = at + 1
  const type = typeOf(line)
  if (type === 'bullets' || type === 'numbers') return readList(lines, at, place)
  if (!type || !ALLOWED[place].includes(type)) return undefined
  switch (type) {
    case 'code':
      return readCode(lines, at)
    case 'quote':
      return readQuote(lines, at)
    case 'table':
      return isTableSeparator(lines[next] ?? '') ? readTable(lines, at) : undefined
    case 'heading': {
      const [, marks = '', text = ''] = HEADING.exec(line)!
      return { block: { type, level: marks.length, text: text.trim() }, next }
    }
    default:
      return { block: { type: 'rule' }, next }
  }
}

const HEADING = /^(#{1,6})\s+(.*)$/s

/** The type of block that a line would begin; none for a line of a paragraph. */
function typeOf(line: string): Exclude<MarkdownBlock['type'], 'paragraph' | 'tasks'> | undefined {
  if (!/^\s*[`\-*_#>|\d]/.test(line)) return undefined
  if (isFence(line)) return 'code'
  if (/^\s*(?:-{3,}|\*{3,}|_{3,})\s*$/.test(line)) return 'rule'
  if (HEADING.test(line)) return 'heading'
  if (line.startsWith('>')) return 'quote'
  if (isTableRow(line)) return 'table'
  const item = readListItem(line)
  return item && (item.number === undefined ? 'bullets' : 'numbers')
}

/** In a list, every line is a paragraph of its own. */
function readParagraph(lines: readonly string[], at: number, place: Place): ReadBlock {
  if (place === 'item' || place === 'task')
    return { block: { type: 'paragraph', text: lines[at]!.trimStart() }, next: at + 1 }
  const end = endOfRun(lines, at + 1, line => {
    if (isBlank(line)) return false
    const type = typeOf(line)
    return !type || !ALLOWED[place].includes(type)
  })
  return { block: { type: 'paragraph', text: lines.slice(at, end).join('\n') }, next: end }
}

function readCode(lines: readonly string[], at: number): ReadBlock {
  const fence = lines[at]!
  const end = endOfCode(lines, at + 1, fence)
  const code = lines.slice(at + 1, end).map(line => outdent(line, indentOf(fence)))
  return { block: { type: 'code', language: languageOf(fence), text: code.join('\n') }, next: end + 1 }
}

const PANEL = /^\*\*(info|note|tip|warning|error|success):\*\*(?:\s|$)/

function readQuote(lines: readonly string[], at: number): ReadBlock {
  const end = endOfRun(lines, at, line => line.startsWith('>'))
  const quoted = lines.slice(at, end).map(line => line.replace(/^>\s?/, ''))
  const [title, panel] = PANEL.exec(quoted[0]!) ?? []
  if (title) quoted[0] = quoted[0]!.slice(title.length)
  return {
    block: { type: 'quote', panel, blocks: parseBlocks(quoted, panel ? 'panel' : 'quote') },
    next: end,
  }
}

/** Further lines belong to an item when they stand this much further in than its marker. */
const ITEM_INDENT = 2
const TASK = /^\[([ x])\](?:\s+|$)/i
const SPECIAL_ITEM = /^(?:(\[[ x]\])|\(decision\))(?:\s|$)/i

/** Takes the items with all that stands under them. Behind empty lines, a list goes on with items of its kind. */
function readList(lines: readonly string[], start: number, place: Place): ReadBlock | undefined {
  const { number: first, text } = readListItem(lines[start]!)!
  const allowed = ALLOWED[place]
  // Below a task, only further tasks make a list. Any other would be read to its end for each of its lines in vain.
  if (!allowed.includes('bullets') && !TASK.test(text)) return undefined
  const items: string[][] = []
  let next = start
  for (let at = start; at < lines.length; at = endOfRun(lines, next, isBlank)) {
    const item = readListItem(lines[at]!)
    if (!item || typeof item.number !== typeof first) break
    if (at > next && kindOfItem(item.text) !== kindOfItem(text)) break
    next = endOfItem(lines, at, item)
    const inner = item.indent + ITEM_INDENT
    items.push([item.text, ...lines.slice(at + 1, next).map(line => outdent(line, inner))])
  }
  if (first === undefined && allowed.includes('tasks') && items.every(([text]) => TASK.test(text!)))
    return { block: { type: 'tasks', items: items.map(readTask) }, next }
  if (!allowed.includes('bullets')) return undefined
  const read = items.map(parseItem)
  if (first === undefined) return { block: { type: 'bullets', items: read }, next }
  return { block: { type: 'numbers', start: first, items: read }, next }
}

function kindOfItem(text: string): string {
  const [marker, task] = SPECIAL_ITEM.exec(text) ?? []
  return task ? 'task' : marker ? 'decision' : 'item'
}

function endOfItem(lines: readonly string[], start: number, { indent, text }: ListItemLine): number {
  let end = start + 1
  let fence = isFence(text) ? text : undefined
  for (let at = start; at < lines.length; at += 1) {
    const line = lines[at]!
    if (isBlank(line)) continue
    if (at > start) {
      if (indentOf(line) < indent + ITEM_INDENT) break
      fence = isFence(line) ? line : undefined
    }
    // The code between two fences belongs to the item even when only the fences are indented.
    const closing = fence ? endOfCode(lines, at + 1, fence) : lines.length
    if (closing < lines.length) at = closing
    end = at + 1
  }
  return end
}

/** An item begins with text or code: a further marker behind the first is text. */
function parseItem(lines: readonly string[]): MarkdownBlock[] {
  const [text = '', ...others] = lines
  if (isFence(text)) return parseBlocks(lines, 'item')
  return [{ type: 'paragraph', text }, ...parseBlocks(others, 'item')]
}

function readTask([text = '', ...others]: readonly string[]): MarkdownTask {
  const [marker = '', state] = TASK.exec(text) ?? []
  const blocks: MarkdownBlock[] = [{ type: 'paragraph', text: text.slice(marker.length) }]
  return { isDone: state !== ' ', blocks: [...blocks, ...parseBlocks(others, 'task')] }
}

function readTable(lines: readonly string[], at: number): ReadBlock {
  const next = endOfRun(lines, at + 2, isTableRow)
  const rows = lines.slice(at + 2, next).map(splitTableRow)
  return { block: { type: 'table', header: splitTableRow(lines[at]!), rows }, next }
}

function isTableRow(line: string): boolean {
  return /^\s*\|.*\|\s*$/s.test(line)
}

function isTableSeparator(line: string): boolean {
  return isTableRow(line) && splitTableRow(line).every(cell => /^:?-+:?$/.test(cell))
}

/** A "|" that belongs to a cell's text has a backslash before it. */
function splitTableRow(line: string): string[] {
  return line
    .trim()
    .replace(/^\|/, '')
    .replace(/\|$/, '')
    .split(/(?<!\\)\|/)
    .map(cell => cell.trim().replaceAll('\\|', '|'))
}
