import { parseTime } from './parseTime'

const fields = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const
const thisYear = new Intl.DateTimeFormat(undefined, fields)
const anyYear = new Intl.DateTimeFormat(undefined, { ...fields, year: 'numeric' })

/** Local date and time; the year only where it isn't the present one. */
export function formatDateTime(value: string): string {
  const time = parseTime(value)
  if (time === undefined) return value
  const isRecent = new Date(time).getFullYear() === new Date().getFullYear()
  return (isRecent ? thisYear : anyYear).format(time)
}
