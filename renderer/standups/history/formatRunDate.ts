/** The day on which the standup was held, in whatever time zone it is read. A text that is no date stays as it is. */
export function formatRunDate(runDate: string, fields: Intl.DateTimeFormatOptions = {}): string {
  const day = new Date(`${runDate}T00:00:00`)
  if (Number.isNaN(day.getTime())) return runDate
  return day.toLocaleDateString(undefined, { weekday: 'short', month: 'short', day: 'numeric', ...fields })
}
