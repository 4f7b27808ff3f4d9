import { parseTime } from '../../model/parseTime'

const localTime = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' })

export function formatCommitTime(value: string): string {
  const time = parseTime(value)
  return time === undefined ? value : localTime.format(time)
}
