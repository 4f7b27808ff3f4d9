import type { Site } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'

export const MYSELF_PATH = '/rest/api/3/myself'

export interface JiraAccount {
  accountId?: string
  displayName?: string
  /** Null, like the time zone and the language, where the person's profile hides it. */
  emailAddress?: string | null
  timeZone?: string | null
  /** The account's language, such as "en_US". */
  locale?: string | null
}

/**
 * How long an account counts as known. People travel and change the time zone of their profile, and with the former one
 * a sync would find nothing new any more. What it misses within this time lies within its overlap.
 */
const ACCOUNT_TTL_MS = 600_000

const accounts = new Map<string, { account: JiraAccount; readAt: number }>()

/**
 * Asks Jira whom the credentials stand for. Only someone who is signed in is answered, so this has to succeed before
 * anything is taken for deleted on the word of a list.
 */
export function getJiraAccount(site: Site): Promise<JiraAccount> {
  return jiraRequest<JiraAccount>(site, MYSELF_PATH)
}

/**
 * Reads the account's time zone. To be called before ticket pages are read: Jira takes the times of a query for those
 * on the account's clocks. Without an answer, this machine's clocks count.
 */
export async function ensureJiraAccountTimeZone(site: Site): Promise<string | undefined> {
  return (await ensureJiraAccount(site))?.timeZone ?? undefined
}

export function getJiraAccountTimeZone(connectionId: string): string | undefined {
  return accounts.get(connectionId)?.account.timeZone ?? undefined
}

/** Whether Jira names what is its own in another language than English for the account. */
export async function isJiraTranslated(site: Site): Promise<boolean> {
  const account = await ensureJiraAccount(site)
  return !/^en([_-]|$)/i.test(account?.locale ?? 'en')
}

/** The account, as it was last read when Jira doesn't answer. */
async function ensureJiraAccount(site: Site): Promise<JiraAccount | undefined> {
  const known = accounts.get(site.connection.id)
  if (known && Date.now() - known.readAt < ACCOUNT_TTL_MS) return known.account
  const account = await getJiraAccount(site).catch(() => undefined)
  if (account) accounts.set(site.connection.id, { account, readAt: Date.now() })
  return account ?? known?.account
}
