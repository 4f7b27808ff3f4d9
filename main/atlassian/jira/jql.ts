export function quoteJql(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`
}

const HOUR_MS = 3_600_000

/**
 * Writes a time as the bound of a search. One in the hour that comes twice when the clocks go back is moved out of it,
 * since nobody can tell which of the two Jira takes it for. `step` says in which direction the search finds more.
 */
export function formatJiraBound(value: string, step: -1 | 1, timeZone?: string): string {
  const shown = (time: number) => formatJiraDateTime(time, timeZone)
  let time = Date.parse(value)
  while ([-HOUR_MS, HOUR_MS].some(apart => shown(time + apart) === shown(time))) time += step * HOUR_MS
  return shown(time)
}

/**
 * Writes a time as a query takes it: to the minute, on the clocks of the account that asks. Without a time zone, those
 * of this machine count.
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
