/** "Wednesday, March 5, 2025", on the user's own calendar. */
export function formatPromptDate(date: Date): string {
  return date.toLocaleDateString('en-US', { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' })
}
