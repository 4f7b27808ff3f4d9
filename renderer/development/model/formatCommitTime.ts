import { parseTime } from '../../model/parseTime'

const time = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const
const thisYear = new Intl.DateTimeFormat(undefined, time)
const anyYear = new Intl.DateTimeFormat(undefined, { ...time, year: 'numeric' })

/** Local date and time; the year only where it isn't the present one. */
export function formatCommitTime(value: string): string {
  const committed = parseTime(value)
  if (committed === undefined) return value
  const isRecent = new Date(committed).getFullYear() === new Date().getFullYear()
  return (isRecent ? thisYear : anyYear).format(committed)
}
