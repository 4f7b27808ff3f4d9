import { parseTime } from './parseTime'

const shortDate = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' })

/** Month and day, without the year. */
export function formatDate(value: string): string {
  const time = parseTime(value)
  return time === undefined ? '' : shortDate.format(time)
}
