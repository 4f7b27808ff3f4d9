import type { GraphicLayout } from './layout'
import { BODY_CHARS, type GraphicLine, type GraphicSection, wrapText } from './markdownToGraphicSections'
import type { GraphicPalette } from './palette'
import { drawText } from './svg'

interface LineStyle {
  colour: 'accent' | 'muted'
  size: number
  weight: number
  height: number
  x: number
  prefix?: string
}

const TEXT = { colour: 'muted', size: 22, weight: 520, height: 30 } as const

const LINE_STYLES: Record<GraphicLine['kind'], LineStyle> = {
  subheading: { colour: 'accent', size: 23, weight: 800, height: 32, x: 0 },
  bullet: { ...TEXT, x: 20, prefix: '• ' },
  bulletContinuation: { ...TEXT, x: 37 },
  numbered: { ...TEXT, x: 20 },
  numberedContinuation: { ...TEXT, x: 46 },
  body: { ...TEXT, x: 0 },
}

const LEAST_HEIGHT = 150
const PARAGRAPH_GAP = 12

interface Place {
  x: number
  y: number
}

export function renderSectionCard(
  { title, lines }: GraphicSection,
  { x, y }: Place,
  { columnWidth, cardPadding, titleChars, lineChars, maxCardLines }: GraphicLayout,
  palette: GraphicPalette,
): { svg: string; height: number } {
  const left = x + cardPadding
  const titleLines = wrapText(title, titleChars)
  const texts = titleLines.map((text, index) =>
    drawText(text, { x: left, y: y + cardPadding + 30 + 34 * index }, palette.foreground, 28, 820),
  )
  let pen = y + cardPadding + 34 * titleLines.length + 22 + PARAGRAPH_GAP
  const paragraphs = withoutOuterSpaces(lines)
  for (const { kind, text } of paragraphs.slice(0, maxCardLines)) {
    if (!text.trim()) {
      pen += PARAGRAPH_GAP
      continue
    }
    const { colour, size, weight, height, x: offset, prefix = '' } = LINE_STYLES[kind]
    // An address can't be broken, so it is written smaller.
    const fitting = size * Math.min(1, (lineChars + BODY_CHARS) / text.length)
    texts.push(drawText(prefix + text, { x: left + offset, y: pen }, palette[colour], fitting, weight))
    pen += height
  }
  if (paragraphs.length > maxCardLines) {
    texts.push(drawText('...', { x: left, y: pen }, palette.muted, 22, 650))
    pen += 28
  }
  const height = Math.max(LEAST_HEIGHT, pen - y + cardPadding - 8)
  const card = `<rect x="${x}" y="${y}" width="${columnWidth}" height="${height}" rx="20" fill="${palette.surfaceAlt}" stroke="${palette.border}" stroke-width="1.5"/>`
  return { svg: [card, ...texts].join('\n'), height }
}

function withoutOuterSpaces(lines: readonly GraphicLine[]): readonly GraphicLine[] {
  const hasText = ({ text }: GraphicLine) => text.trim() !== ''
  return lines.slice(Math.max(0, lines.findIndex(hasText)), lines.findLastIndex(hasText) + 1)
}
