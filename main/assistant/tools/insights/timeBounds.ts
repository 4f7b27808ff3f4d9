const ISO_DATE = /^(\d{4})-(\d{2})-(\d{2})(?:[T ]\d{2}:\d{2}.*)?$/

/**
 * What the model wrote as the bounds of a window, as UTC text that compares with stored times. A date alone means
 * the whole of the user's own day.
 */
export function readBounds(window: { since?: string; until?: string }): { since?: string; until?: string } {
  return { since: readBound(window.since, 'since'), until: readBound(window.until, 'until') }
}

function readBound(text: string | undefined, bound: 'since' | 'until'): string | undefined {
  if (text === undefined) return undefined
  const [, year, month, day] = ISO_DATE.exec(text)?.map(Number) ?? []
  const dayBegins = new Date(year!, month! - 1, day)
  // The last millisecond before the next day.
  const dayEnds = new Date(year!, month! - 1, day! + 1, 0, 0, 0, -1)
  const boundOfDay = bound === 'since' ? dayBegins : dayEnds
  const isDateAlone = text.length === 'yyyy-mm-dd'.length
  const time = isDateAlone ? boundOfDay : new Date(text)
  // JavaScript takes February 31 for March 3.
  if (dayBegins.getDate() !== day || Number.isNaN(time.getTime()))
    throw new Error(`${bound} is no date: "${text}". Use one like 2025-03-14.`)
  return time.toISOString()
}
