/**
 * The day on the user's own calendar, and what the times of the mirrored data mean there: in Tokyo, all that was done
 * before nine in the morning bears yesterday's date.
 */
export function describeToday(now: Date): string {
  const date = now.toLocaleDateString('en-US', {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    year: 'numeric',
  })
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const offset = now.toLocaleTimeString('en-US', { timeZoneName: 'shortOffset' }).split(' ').at(-1)
  return `Today is ${date}. The user's time zone is ${timeZone} (${offset}). Times that end in "Z" are UTC: convert them before you name a day or an hour.`
}

/** "2025-03-05", on the user's own calendar. */
export function formatDay(time: string): string {
  return new Date(time).toLocaleDateString('sv')
}
