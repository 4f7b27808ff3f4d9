import type { AnalyticsTrendPoint } from '../../../../shared/analytics'

const DAY_MS = 86_400_000
const shortDay = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric', timeZone: 'UTC' })

/** Every day of the window in UTC, as the points count them; those without a point have 0. */
export function listTrendDays(
  points: readonly AnalyticsTrendPoint[],
  since: string,
  until: string,
): AnalyticsTrendPoint[] {
  const values = new Map(points.map(({ date, value }) => [date, value]))
  const days: AnalyticsTrendPoint[] = []
  for (let at = Date.parse(since.slice(0, 10)); at <= Date.parse(until); at += DAY_MS) {
    const date = new Date(at).toISOString().slice(0, 10)
    days.push({ date, value: values.get(date) ?? 0 })
  }
  return days
}

export function formatTrendDay({ date }: AnalyticsTrendPoint): string {
  return shortDay.format(Date.parse(date))
}
