import type { SprintSummaryGraphicInput } from '../../../shared/insights/sprintSummary'

export const FONT = 'Inter, -apple-system, BlinkMacSystemFont, Segoe UI, sans-serif'
export const FOOTER_HEIGHT = 90

/** In pixels and characters. */
export interface GraphicLayout {
  width: number
  leastHeight: number
  marginX: number
  columns: number
  columnWidth: number
  cardGap: number
  cardPadding: number
  lineChars: number
  maxCardLines: number
  titleChars: number
  maxSections: number
  headerHeight: number
  productSize: number
  nameSize: number
}

const LAYOUTS: Record<SprintSummaryGraphicInput['layout'], Omit<GraphicLayout, 'columnWidth' | 'cardGap'>> = {
  tall: {
    ...{ width: 1400, leastHeight: 860, marginX: 60, columns: 1, cardPadding: 34, lineChars: 78 },
    ...{ maxCardLines: 22, titleChars: 54, maxSections: 7, headerHeight: 215, productSize: 30, nameSize: 56 },
  },
  wide: {
    ...{ width: 1920, leastHeight: 1200, marginX: 56, columns: 3, cardPadding: 28, lineChars: 41 },
    ...{ maxCardLines: 12, titleChars: 30, maxSections: 6, headerHeight: 208, productSize: 28, nameSize: 50 },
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
