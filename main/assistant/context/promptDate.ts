/** "Wednesday, March 5, 2025", on the user's own calendar. */
export function formatPromptDate(date: Date): string {
  return date.toLocaleDateString('en-US', {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    year: 'numeric',
  })
}

/**
 * Tells the model which day it is for the user, and what the times of the mirrored data mean there: in Tokyo, all that
 * was done before nine in the morning bears yesterday's date.
 */
export function describeToday(now: Date): string {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const offset = now.toLocaleTimeString('en-US', { timeZoneName: 'shortOffset' }).split(' ').at(-1)
  return `Today is ${formatPromptDate(now)}. The user's time zone is ${timeZone} (${offset}). Times that end in "Z" are UTC: convert them before you name a day or an hour.`
}

/** "2025-03-05", on the user's own calendar. */
export function formatDay(time: string): string {
  return new Date(time).toLocaleDateString('sv')
}
