/**
 * Whether a time lies less than `withinMs` back. One that is still to come doesn't: it was written while this computer's
 * clock was ahead, and would count as recent until it is reached.
 */
export function isRecent(time: string | undefined, withinMs: number, now = Date.now()): boolean {
  const age = now - Date.parse(time ?? '')
  return age >= 0 && age < withinMs
}
