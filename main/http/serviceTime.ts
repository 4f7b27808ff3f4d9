/** How far this machine's clock is behind each provider's, in milliseconds. */
const behind = new Map<string, number>()

/**
 * Learns from the "date" header of an answer, which was written between the sending and now and is cut to the second.
 * What was known of the clocks stays for as long as the answer allows it.
 */
export function noteServiceTime(providerId: string, date: string | undefined, sentAt: number): void {
  const told = Date.parse(date ?? '')
  if (Number.isNaN(told)) return
  const known = behind.get(providerId) ?? 0
  behind.set(providerId, Math.min(Math.max(known, told - Date.now()), told + 1000 - sentAt))
}

/**
 * Now, by the provider's clock: for what is compared with times that it gives. Machines whose clock is an hour ahead
 * would otherwise never see a change.
 */
export function serviceTime(providerId: string): string {
  return new Date(Date.now() + (behind.get(providerId) ?? 0)).toISOString()
}
