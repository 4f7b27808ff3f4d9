import { type MarkdownBlock, parseMarkdownBlocks } from '../../../shared/text/parseMarkdownBlocks'
import { cleanMarkdown, withoutEmoji } from './cleanMarkdown'
import { readTicketRow, type TicketRow } from './readTicketRow'

export type GraphicEntry =
  | { kind: 'subheading' | 'text'; text: string }
  /** An item of a list; `number` is absent in lists without numbers. */
  | { kind: 'item'; text: string; number?: number }
  | ({ kind: 'ticket' } & TicketRow)
  /** The space between two paragraphs. */
  | { kind: 'space' }

export interface GraphicSection {
  title: string
  entries: GraphicEntry[]
}

const drawnText = (markdown: string) => withoutEmoji(cleanMarkdown(markdown))

/** One section for each heading down to the third level. */
export function markdownToGraphicSections(markdown: string, maxSections: number): GraphicSection[] {
  const sections: GraphicSection[] = []
  let current: GraphicSection = { title: 'Executive summary', entries: [] }
  const finish = () => {
    if (current.entries.length > 0) sections.push(current)
  }
  // Models also write numbered items as "1)", which the parser doesn't know.
  const withDottedNumbers = markdown.replaceAll(/^(\s*\d{1,9})\)(?=\s)/gm, '$1.')
  for (const block of parseMarkdownBlocks(withDottedNumbers)) {
    if (block.type === 'heading' && block.level <= 3) {
      finish()
      current = { title: drawnText(block.text), entries: [] }
      continue
    }
    const entries = readBlock(block)
    if (entries.length === 0) continue
    const former = current.entries.at(-1)
    if (former && former.kind !== 'subheading') current.entries.push({ kind: 'space' })
    current.entries.push(...entries)
  }
  finish()
  return sections.length > 0 ? sections.slice(0, maxSections) : [current]
}

function readBlock(block: MarkdownBlock): GraphicEntry[] {
  switch (block.type) {
    case 'paragraph':
      return readParagraph(block.text)
    case 'heading':
      return [{ kind: 'subheading', text: drawnText(block.text) }]
    case 'code':
      return block.text.split('\n').flatMap(line => toText(withoutEmoji(line)))
    case 'quote':
      return block.blocks.flatMap(readBlock)
    case 'bullets':
      return block.items.flatMap(blocks => readItem(blocks))
    case 'numbers':
      return block.items.flatMap((blocks, index) => readItem(blocks, block.start + index))
    case 'tasks':
      return block.items.flatMap(({ blocks }) => readItem(blocks))
    case 'table':
      return block.rows.flatMap(cells => readRow(cells, block.header))
    case 'rule':
      return []
  }
}

/** Matches a line that holds nothing but the marks of a rule or a table. */
const MARKS = /^[\s|:*_-]*$/

/** Reads tables, too: many write them without their outer lines, and then they count as a paragraph. */
function readParagraph(text: string): GraphicEntry[] {
  const lines = text.split('\n').map(line => line.replace(/^[\s>]+/, ''))
  const ruling = lines.findIndex(line => MARKS.test(line) && line.includes('|'))
  const header = ruling > 0 ? splitRow(lines[ruling - 1]!) : []
  return lines.flatMap((line, index) => {
    if (MARKS.test(line) || index === ruling - 1) return []
    const isRow = line.startsWith('|') || (ruling > 0 && index > ruling && line.includes('|'))
    return isRow ? readRow(splitRow(line), header) : toText(drawnText(line))
  })
}

function splitRow(line: string): string[] {
  return line.replaceAll(/^\||\|\s*$/g, '').split('|')
}

const TASK = /^\[[ x]\]\s+/i

function readItem([first, ...others]: readonly MarkdownBlock[], number?: number): GraphicEntry[] {
  const further = others.flatMap(readBlock)
  if (first?.type !== 'paragraph') return first ? [...readBlock(first), ...further] : further
  const text = first.text.replace(TASK, '')
  const words = MARKS.test(text) ? '' : drawnText(text)
  return words ? [toItem(words, number), ...further] : further
}

const toText = (text: string): GraphicEntry[] => (text ? [{ kind: 'text', text }] : [])

function toItem(text: string, number?: number): GraphicEntry {
  const ticket = readTicketRow(text)
  return ticket ? { kind: 'ticket', ...ticket } : { kind: 'item', text, number }
}

/**
 * Makes an item of a table's row: the first cell is its subject, and the others follow. A cell with a mere figure gets
 * its column's name.
 */
function readRow(cells: readonly string[], header: readonly string[] = []): GraphicEntry[] {
  const texts = cells.map((cell, index) => {
    const text = drawnText(cell)
    return index > 0 && /\d/.test(text) && !/\p{L}/u.test(text)
      ? `${drawnText(header[index] ?? '')} ${text}`.trim()
      : text
  })
  const [first = '', ...others] = texts.filter(Boolean)
  if (!first) return []
  // A ticket's key needs its title, which stands in the next cell.
  const subject = /^[A-Z][A-Z0-9]+-\d+$/.test(first) ? `${first} ${others.shift() ?? ''}`.trim() : first
  return [toItem([subject, others.join(' · ')].filter(Boolean).join(' — '))]
}
