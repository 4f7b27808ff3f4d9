const shortDate = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' })

/** The day without its year. */
export function formatDate(value: string): string {
  const time = new Date(value)
  return Number.isNaN(time.getTime()) ? '' : shortDate.format(time)
}
