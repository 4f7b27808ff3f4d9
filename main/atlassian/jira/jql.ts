export function quoteJql(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`
}

const HOUR_MS = 3_600_000

/**
 * A bound of a search, moved off the hour that comes twice when the clocks go back: nobody can tell which of the two
 * Jira takes it for. `step` says which way finds more rather than less.
 */
export function formatJiraBound(value: string, step: -1 | 1, timeZone?: string): string {
  const shown = (time: number) => formatJiraDateTime(time, timeZone)
  let time = Date.parse(value)
  while ([-HOUR_MS, HOUR_MS].some(apart => shown(time + apart) === shown(time))) time += step * HOUR_MS
  return shown(time)
}

/**
 * A time as a query takes it: on the clocks of the account that asks, to the minute. Without a time zone, on
 * those of this machine.
 */
function formatJiraDateTime(time: number, timeZone?: string): string {
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  })
  const parts = format.formatToParts(time).map(({ type, value }) => [type, value])
  const { year, month, day, hour, minute } = Object.fromEntries(parts) as Record<string, string>
  return `${year}-${month}-${day} ${hour}:${minute}`
}
