import type { SiteAddress } from './accessSource'

/** How far this machine's clock is behind each site's, in milliseconds. */
const behind = new Map<string | undefined, number>()

/**
 * Learns from the "date" header of an answer, which was written between the sending and now and is cut to the second.
 * What was known of the clocks stays for as long as the answer allows it.
 */
export function noteServiceTime({ connection }: SiteAddress, date: string | undefined, sentAt: number): void {
  const told = Date.parse(date ?? '')
  if (Number.isNaN(told)) return
  const known = behind.get(connection.baseUrl) ?? 0
  behind.set(connection.baseUrl, Math.min(Math.max(known, told - Date.now()), told + 1000 - sentAt))
}

/**
 * Now, by the site's clock: for what is compared with times that it gives. Machines whose clock is an hour ahead
 * would otherwise never see a change.
 */
export function serviceTime({ connection }: SiteAddress): string {
  return new Date(Date.now() + (behind.get(connection.baseUrl) ?? 0)).toISOString()
}
