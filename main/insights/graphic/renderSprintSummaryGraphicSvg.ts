/*
 * Draws a sprint's report as one SVG string. The theme gives the colours and the layout's name
 * gives the measures; the Markdown is then split into sections, and each becomes a card in one of
 * the columns. The cards have to be laid before the frame is written, because the picture's height
 * depends on where the lowest column ends. The strings are joined in painting order, so the
 * background comes first.
 */
import type { SprintSummaryGraphicInput } from '../../../shared/insights/sprintSummary'
import { withoutEmoji } from './cleanMarkdown'
import { buildLayout, FONT, FOOTER_HEIGHT } from './layout'
import { markdownToGraphicSections } from './markdownToGraphicSections'
import { paletteForTheme } from './palette'
import { renderSectionCard } from './renderSectionCard'
import { drawText } from './svg'

/** About how wide a bold letter is, as a share of the font size. */
const LETTER_WIDTH = 0.6

/** A header, then the report's sections as cards, each under the shortest column. */
export function renderSprintSummaryGraphicSvg(
  { sprintName, summaryMarkdown, layout: layoutName, themeId }: SprintSummaryGraphicInput,
  now = new Date(),
): string {
  const layout = buildLayout(layoutName)
  const { width, marginX, columnWidth, cardGap, headerHeight, productSize, nameSize } = layout
  const palette = paletteForTheme(themeId)
  const { accent, background, foreground, muted } = palette

  // For each column, the y at which its next card begins.
  const bottoms = Array.from({ length: layout.columns }, () => headerHeight)
  const cards = markdownToGraphicSections(summaryMarkdown, layout.maxSections).map(section => {
    // Of equally short columns the leftmost wins: with bottoms of 300, 250 and 250 the card goes
    // to column 1.
    const column = bottoms.indexOf(Math.min(...bottoms))
    const place = { x: marginX + column * (columnWidth + cardGap), y: bottoms[column]! }
    const { svg, height } = renderSectionCard(section, place, layout, palette)
    bottoms[column]! += height + cardGap
    return svg
  })
  // A short report still gets the layout's least height; the footer is placed from this value, not
  // from the cards.
  const height = Math.max(layout.leastHeight, Math.max(...bottoms) + FOOTER_HEIGHT)
  const date = now.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' })
  const name = withoutEmoji(sprintName)
  // A long name shrinks to stay on one line: with 1000 units of room, 50 letters get 1000 / (50 *
  // 0.6), about 33. An empty name divides by zero, which gives Infinity, so nameSize is taken.
  const fittingSize = Math.min(nameSize, (width - 2 * marginX) / (name.length * LETTER_WIDTH))
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    `<rect width="${width}" height="${height}" fill="${background}"/>`,
    drawText({
      text: 'QuartzMill',
      x: marginX,
      y: 68,
      colour: accent,
      size: productSize,
      weight: 800,
      font: FONT,
    }),
    drawText({ text: date, x: width - marginX, y: 68, colour: muted, size: 22, font: FONT, atEnd: true }),
    drawText({
      text: name,
      x: marginX,
      y: 134,
      colour: foreground,
      size: fittingSize,
      weight: 800,
      font: FONT,
    }),
    drawText({
      text: 'Executive sprint summary',
      x: marginX,
      y: 174,
      colour: muted,
      size: 24,
      weight: 600,
      font: FONT,
    }),
    `<g font-family="${FONT}">`,
    ...cards,
    '</g>',
    drawText({
      text: 'Generated from the selected QuartzMill theme',
      x: marginX,
      y: height - 42,
      colour: muted,
      size: 20,
      font: FONT,
    }),
    `<circle cx="${width - marginX - 16}" cy="${height - 50}" r="16" fill="${accent}" opacity="0.95"/>`,
    '</svg>',
  ].join('\n')
}
