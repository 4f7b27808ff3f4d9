import { request } from 'undici'

const TIMEOUT_MS = 10_000

const hostOf = (address = '') => (URL.canParse(address) ? new URL(address).hostname : '')

/** Whether Atlassian has named the site. Such sites can be renamed, and then redirect from their earlier names. */
export const isAtlassianSite = (address?: string) => hostOf(address).endsWith('.atlassian.net')

/**
 * The present name of a site that was renamed, by where it redirects to. Other redirects lead to a login or a proxy's
 * page.
 */
export function newNameOf(address: string, location: string | undefined): string | undefined {
  const host = hostOf(location)
  return isAtlassianSite(location) && host !== hostOf(address) ? host : undefined
}

export const movedTo = (name: string) => `This Jira site has moved to ${name}. Connect it again.`

/** Asks a site what it tells anybody: the id that it keeps for good or, if it was renamed, its present name. */
export async function askSiteIdentity(address = ''): Promise<{ cloudId?: string; newName?: string }> {
  if (!isAtlassianSite(address)) return {}
  try {
    const timeouts = { headersTimeout: TIMEOUT_MS, bodyTimeout: TIMEOUT_MS }
    const { statusCode, headers, body } = await request(`${address}/_edge/tenant_info`, timeouts)
    if (statusCode === 200) return (await body.json()) as { cloudId?: string }
    await body.dump()
    return { newName: newNameOf(address, headers.location?.toString()) }
  } catch {
    return {}
  }
}

/**
 * Whether an earlier address belongs to the same site under a former name. The same accounts and projects would not
 * prove that.
 */
export async function isFormerName(
  earlier: string | undefined,
  present: string | undefined,
): Promise<boolean> {
  const { cloudId, newName } = await askSiteIdentity(earlier)
  if (newName) return newName === hostOf(present)
  return cloudId !== undefined && cloudId === (await askSiteIdentity(present)).cloudId
}
