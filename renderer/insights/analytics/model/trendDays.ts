import { DAY_MS } from '../../../../shared/dayMs'
import type { AnalyticsTrendPoint } from '../../../../shared/insights/analytics'

const shortDay = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric', timeZone: 'UTC' })

/**
 * The days of a window in UTC, as in the points. The first day has place 0. A day is only made when it is asked for,
 * since a window may have very many.
 */
export function trendDays(points: readonly AnalyticsTrendPoint[], since: string, until: string) {
  const first = Date.parse(since.slice(0, 10))
  const values = new Map(points.map(({ date, value }) => [date, value]))
  return {
    count: Math.floor((Date.parse(until) - first) / DAY_MS) + 1,
    placeOf: ({ date }: AnalyticsTrendPoint) => (Date.parse(date) - first) / DAY_MS,
    at(place: number): AnalyticsTrendPoint {
      const date = new Date(first + place * DAY_MS).toISOString().slice(0, 10)
      return { date, value: values.get(date) ?? 0 }
    },
  }
}

export function formatTrendDay({ date }: AnalyticsTrendPoint): string {
  return shortDay.format(Date.parse(date))
}
