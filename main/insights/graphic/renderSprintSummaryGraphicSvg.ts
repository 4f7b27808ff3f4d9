import type { SprintSummaryGraphicInput } from '../../../shared/insights/sprintSummary'
import { buildLayout, FONT, FOOTER_HEIGHT } from './layout'
import { markdownToGraphicSections } from './markdownToGraphicSections'
import { paletteForTheme } from './palette'
import { withoutEmoji } from './plainText'
import { renderSectionCard } from './renderSectionCard'
import { drawText } from './svg'

/** Of a bold letter, beside its height. */
const LETTER_WIDTH = 0.6

const OWN_FONT = ` font-family="${FONT}"`

/** A header, then the report's sections as cards, each under the shortest column. */
export function renderSprintSummaryGraphicSvg(
  { sprintName, summaryMarkdown, layout: layoutName, themeId }: SprintSummaryGraphicInput,
  now = new Date(),
): string {
  const layout = buildLayout(layoutName)
  const { width, marginX, columnWidth, cardGap, headerHeight, productSize, nameSize } = layout
  const palette = paletteForTheme(themeId)
  const { accent, background, foreground, muted } = palette

  const bottoms = Array.from({ length: layout.columns }, () => headerHeight)
  const cards = markdownToGraphicSections(summaryMarkdown, layout.maxSections).map(section => {
    const column = bottoms.indexOf(Math.min(...bottoms))
    const place = { x: marginX + column * (columnWidth + cardGap), y: bottoms[column]! }
    const { svg, height } = renderSectionCard(section, place, layout, palette)
    bottoms[column]! += height + cardGap
    return svg
  })
  const height = Math.max(layout.leastHeight, Math.max(...bottoms) + FOOTER_HEIGHT)
  const date = now.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' })
  const name = withoutEmoji(sprintName)
  const fitting = Math.min(nameSize, (width - 2 * marginX) / (name.length * LETTER_WIDTH))
  const atRight = `${OWN_FONT} text-anchor="end"`
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    `<rect width="${width}" height="${height}" fill="${background}"/>`,
    drawText('QuartzMill', { x: marginX, y: 68 }, accent, productSize, 800, OWN_FONT),
    drawText(date, { x: width - marginX, y: 68 }, muted, 22, undefined, atRight),
    drawText(name, { x: marginX, y: 134 }, foreground, fitting, 800, OWN_FONT),
    drawText('Executive sprint summary', { x: marginX, y: 174 }, muted, 24, 600, OWN_FONT),
    `<g font-family="${FONT}">`,
    ...cards,
    '</g>',
    drawText(
      'Generated from the selected QuartzMill theme',
      { x: marginX, y: height - 42 },
      muted,
      20,
      undefined,
      OWN_FONT,
    ),
    `<circle cx="${width - marginX - 16}" cy="${height - 50}" r="16" fill="${accent}" opacity="0.95"/>`,
    '</svg>',
  ].join('\n')
}
