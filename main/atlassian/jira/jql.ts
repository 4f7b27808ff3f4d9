export function quoteJql(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`
}

/**
 * A time as a query takes it: on the clocks of the account that asks, to the minute. Without a time zone, on
 * those of this machine.
 */
export function formatJiraDateTime(value: string | number | Date, timeZone?: string): string {
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  })
  const parts = format.formatToParts(new Date(value)).map(({ type, value }) => [type, value])
  const { year, month, day, hour, minute } = Object.fromEntries(parts) as Record<string, string>
  return `${year}-${month}-${day} ${hour}:${minute}`
}
