import type { SprintSummaryGraphicInput } from '../../../shared/insights/sprintSummary'

export const FONT = 'Inter, -apple-system, BlinkMacSystemFont, Segoe UI, sans-serif'
export const FOOTER_HEIGHT = 90

/**
 * Measures are in pixels. Those with "Chars" in their names are numbers of characters. Where one is absent, lines are as
 * long as their card has room for.
 */
export interface GraphicLayout {
  width: number
  leastHeight: number
  marginX: number
  columns: number
  columnWidth: number
  cardGap: number
  cardPadding: number
  maxCardLines: number
  titleChars?: number
  maxSections: number
  headerHeight: number
  productSize: number
  nameSize: number
  textSize: number
  textChars?: number
  lineHeight: number
  /** Between two items of a list. */
  itemGap: number
  /** How far behind the beginning of a ticket's key its title begins. */
  keyColumn: number
  /** The font size of what is added to a ticket's title, such as who did it. */
  asideSize: number
  /** How long a ticket's title and that addition may be together to share a line. */
  ticketRowChars: number
}

const LAYOUTS: Record<SprintSummaryGraphicInput['layout'], Omit<GraphicLayout, 'columnWidth' | 'cardGap'>> = {
  tall: {
    width: 1400,
    leastHeight: 860,
    marginX: 60,
    columns: 1,
    cardPadding: 34,
    maxCardLines: 22,
    titleChars: 54,
    maxSections: 7,
    headerHeight: 215,
    productSize: 30,
    nameSize: 56,
    textSize: 23,
    textChars: 98,
    lineHeight: 32,
    itemGap: 4,
    keyColumn: 118,
    asideSize: 21,
    ticketRowChars: 85,
  },
  wide: {
    width: 1920,
    leastHeight: 1200,
    marginX: 56,
    columns: 3,
    cardPadding: 28,
    maxCardLines: 12,
    maxSections: 6,
    headerHeight: 208,
    productSize: 28,
    nameSize: 50,
    textSize: 22,
    lineHeight: 29,
    itemGap: 8,
    keyColumn: 104,
    asideSize: 19,
    ticketRowChars: 0,
  },
}

export function buildLayout(name: SprintSummaryGraphicInput['layout']): GraphicLayout {
  const layout = LAYOUTS[name]
  const { width, marginX, columns } = layout
  const cardGap = 22
  return {
    ...layout,
    cardGap,
    columnWidth: (width - 2 * marginX - (columns - 1) * cardGap) / columns,
  }
}
