import type { Site } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'

export const MYSELF_PATH = '/rest/api/3/myself'

export interface JiraAccount {
  accountId?: string
  displayName?: string
  emailAddress?: string
  timeZone?: string
}

/**
 * People travel and take their profile along; with the clocks of before, a sync would find nothing new any more.
 * What it misses until the zone is read again lies within its overlap.
 */
const TIME_ZONE_TTL_MS = 600_000

const timeZones = new Map<string, { timeZone: string; readAt: number }>()

/**
 * Whoever the credentials stand for. Only someone signed in is answered, so it has to succeed before anything is
 * taken for deleted on the word of a listing.
 */
export function getJiraAccount(site: Site): Promise<JiraAccount> {
  return jiraRequest<JiraAccount>(site, MYSELF_PATH)
}

/**
 * To be called before ticket pages are read: a query's times are taken for those on the account's clocks. Without
 * an answer, this machine's clocks count.
 */
export async function ensureJiraAccountTimeZone(site: Site): Promise<string | undefined> {
  const known = timeZones.get(site.connection.id)
  if (known && Date.now() - known.readAt < TIME_ZONE_TTL_MS) return known.timeZone
  const account = await getJiraAccount(site).catch(() => undefined)
  if (account?.timeZone) timeZones.set(site.connection.id, { timeZone: account.timeZone, readAt: Date.now() })
  return getJiraAccountTimeZone(site.connection.id)
}

export function getJiraAccountTimeZone(connectionId: string): string | undefined {
  return timeZones.get(connectionId)?.timeZone
}
