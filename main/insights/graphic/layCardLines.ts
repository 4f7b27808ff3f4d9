import { fitLine, type Room, widthOf, wrapText } from './fitText'
import type { GraphicLayout } from './layout'
import type { GraphicEntry } from './markdownToGraphicSections'
import type { GraphicPalette } from './palette'

export interface PlacedText {
  text: string
  /** How far to the right of the card's padding the text begins or, with `atEnd`, ends. */
  x: number
  colour: keyof GraphicPalette
  size: number
  weight: number
  atEnd?: boolean
}

export interface CardLine {
  /** How far below the line above it stands. */
  height: number
  texts: PlacedText[]
  /** Whether the dot of a list stands before the line. */
  hasDot?: boolean
  /** Whether the line goes on with what stands above it, so that no cut may part them. */
  belongsAbove?: boolean
  /** Whether the line only adds notes to the ticket above it. Such lines don't count for what a card holds. */
  isAside?: boolean
}

const KEY_SIZE = 21
const ITEM_INDENT = 24
const PARAGRAPH_GAP = 12

/** What a card shows below its title, line by line. */
export function layCardLines(entries: readonly GraphicEntry[], base: GraphicLayout): CardLine[] {
  const { itemGap } = base
  const layout = { ...base, keyColumn: fitKeyColumn(entries, base.keyColumn) }
  const lines: CardLine[] = []
  let former: GraphicEntry['kind'] | undefined
  for (const entry of entries) {
    const entryLines = layEntry(entry, layout)
    const isListed = entry.kind === 'item' || entry.kind === 'ticket'
    if (isListed && former && former !== 'space') entryLines[0]!.height += itemGap
    lines.push(...entryLines)
    former = entry.kind
  }
  return lines
}

function layEntry(entry: GraphicEntry, layout: GraphicLayout): CardLine[] {
  const { textSize: size, textChars: chars, columnWidth, cardPadding, lineHeight: height } = layout
  const width = columnWidth - 2 * cardPadding
  const write = (text: string, x: number, room: Room) =>
    wrapText(text, room).map((line): PlacedText => {
      return { ...fitLine(line, room), x, colour: 'foreground', weight: 400 }
    })
  switch (entry.kind) {
    case 'space':
      return [{ height: PARAGRAPH_GAP, texts: [] }]
    case 'text':
      return write(entry.text, 0, { chars, width, size }).map(text => ({ height, texts: [text] }))
    case 'subheading':
      return write(entry.text, 0, { chars, width, size }).map(text => {
        return { height, texts: [{ ...text, colour: 'accent', weight: 600 }] }
      })
    case 'item': {
      const mark = entry.number === undefined ? '' : `${entry.number}.`
      // Digits differ in width. Measured as zeros, they leave all items of a list with the same indent.
      const indent = mark ? widthOf(mark.replaceAll(/\d/g, '0'), size) + 10 : ITEM_INDENT
      const number: PlacedText = { text: mark, x: 0, colour: 'muted', size, weight: 400 }
      return write(entry.text, indent, { chars, width: width - indent, size }).map((text, index) => {
        if (index > 0) return { height, texts: [text] }
        return mark ? { height, texts: [number, text] } : { height, texts: [text], hasDot: true }
      })
    }
    case 'ticket':
      return layTicket(entry, width, layout)
  }
}

function layTicket(
  { key, title, aside }: Extract<GraphicEntry, { kind: 'ticket' }>,
  width: number,
  { textSize, lineHeight, keyColumn, asideSize, ticketRowChars }: GraphicLayout,
): CardLine[] {
  const room = { width: width - keyColumn, size: textSize }
  const lines = wrapText(title, room).map((line, index): CardLine => {
    return {
      height: lineHeight,
      texts: [{ ...fitLine(line, room), x: keyColumn, colour: 'foreground', weight: 500 }],
      belongsAbove: index > 0,
    }
  })
  lines[0]!.texts.unshift({ text: key, x: 0, colour: 'muted', size: KEY_SIZE, weight: 400 })
  if (!aside) return lines
  const look = { colour: 'muted', weight: 400 } as const
  const isInRow =
    title.length + aside.length <= ticketRowChars &&
    widthOf(title, textSize) + widthOf(aside, asideSize) < room.width - 2 * textSize
  if (isInRow) {
    lines[0]!.texts.push({ ...look, text: aside, x: width, size: asideSize, atEnd: true })
    return lines
  }
  const below = { ...room, size: asideSize }
  for (const line of wrapText(aside, below)) {
    // The dots stand between notes, and none is needed where a line breaks.
    const withoutEndDots = line.replaceAll(/^· | ·$/g, '')
    lines.push({
      height: Math.round(asideSize * 1.35),
      texts: [{ ...look, ...fitLine(withoutEndDots, below), x: keyColumn }],
      belongsAbove: true,
      isAside: true,
    })
  }
  return lines
}

/** How far in the titles of a card's tickets begin: behind the longest of their keys. */
function fitKeyColumn(entries: readonly GraphicEntry[], least: number): number {
  const keys = entries.flatMap(entry => (entry.kind === 'ticket' ? [entry.key] : []))
  return Math.max(least, ...keys.map(key => Math.ceil(widthOf(key, KEY_SIZE)) + 14))
}
