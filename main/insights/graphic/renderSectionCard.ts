import { fitLine, wrapText } from './fitText'
import { type CardLine, layCardLines } from './layCardLines'
import type { GraphicLayout } from './layout'
import type { GraphicSection } from './markdownToGraphicSections'
import type { GraphicPalette } from './palette'
import { drawText } from './svg'

const TITLE_SIZE = 26
const TITLE_LINE_HEIGHT = 34
/** How high a capital letter is, as a share of the font size. */
const CAPITAL_HEIGHT = 0.73
const BELOW_TITLE = 13
/** How far letters such as "g" reach below the line that they stand on. */
const DESCENT = 4
const LEAST_HEIGHT = 150

interface Place {
  x: number
  y: number
}

/** `place` is the card's top left corner. */
export function renderSectionCard(
  { title, entries }: GraphicSection,
  { x, y }: Place,
  layout: GraphicLayout,
  palette: GraphicPalette,
): { svg: string; height: number } {
  const { columnWidth, cardPadding, titleChars, maxCardLines, textSize } = layout
  const left = x + cardPadding
  const room = { chars: titleChars, width: columnWidth - 2 * cardPadding, size: TITLE_SIZE }
  // The pen is at the height of the line that was written last.
  let pen = y + cardPadding + Math.round(TITLE_SIZE * CAPITAL_HEIGHT)
  const drawn = wrapText(title, room).map((text, index) => {
    if (index > 0) pen += TITLE_LINE_HEIGHT
    return drawText({ ...fitLine(text, room), x: left, y: pen, colour: palette.foreground, weight: 700 })
  })
  const lines = layCardLines(entries, layout)
  const shown = cutLines(lines, maxCardLines)
  if (shown.length > 0) pen += BELOW_TITLE
  for (const { height, texts, hasDot } of shown) {
    pen += height
    if (hasDot)
      drawn.push(`<circle cx="${left + 3}" cy="${pen - textSize * 0.36}" r="3" fill="${palette.muted}"/>`)
    for (const { text, x: offset, colour, size, weight, atEnd } of texts)
      drawn.push(drawText({ text, x: left + offset, y: pen, colour: palette[colour], size, weight, atEnd }))
  }
  if (shown.length < lines.length) {
    pen += layout.lineHeight
    drawn.push(drawText({ text: '...', x: left, y: pen, colour: palette.muted, size: textSize, weight: 600 }))
  }
  const height = Math.max(LEAST_HEIGHT, pen - y + cardPadding + DESCENT)
  const card = `<rect x="${x}" y="${y}" width="${columnWidth}" height="${height}" rx="12" fill="${palette.surfaceAlt}" stroke="${palette.border}" stroke-width="1.5"/>`
  return { svg: [card, ...drawn].join('\n'), height }
}

/**
 * Leaves out what is more than a card holds. Of a ticket either all lines are shown or none, unless that ticket alone
 * is more than a card holds.
 */
function cutLines(lines: readonly CardLine[], most: number): readonly CardLine[] {
  const countedPlaces = lines.flatMap(({ isAside }, place) => (isAside ? [] : [place]))
  const firstTooMany = countedPlaces[most]
  if (firstTooMany === undefined) return lines
  let end = firstTooMany
  while (lines[end]?.belongsAbove) end -= 1
  return lines.slice(0, end > 0 ? end : firstTooMany)
}
