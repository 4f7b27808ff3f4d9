import { request } from 'undici'

const TIMEOUT_MS = 10_000

const hostOf = (address = '') => (URL.canParse(address) ? new URL(address).hostname : '')

/** The sites that Atlassian names. They can be renamed, and then redirect from the earlier name. */
export const isAtlassianSite = (address?: string) => hostOf(address).endsWith('.atlassian.net')

/** The present name of a site that redirects there. Other redirects lead to a login or a proxy's page. */
export function newNameOf(address: string, location: string | undefined): string | undefined {
  const host = hostOf(location)
  return isAtlassianSite(location) && host !== hostOf(address) ? host : undefined
}

export const movedTo = (name: string) => `This Jira site has moved to ${name}. Connect it again.`

/** What a site tells anybody: the id that it keeps for good or, since it was renamed, its present name. */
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

/** Whether an earlier address is that of the same site under a former name. Accounts and projects prove nothing. */
export async function isFormerName(
  earlier: string | undefined,
  present: string | undefined,
): Promise<boolean> {
  const { cloudId, newName } = await askSiteIdentity(earlier)
  if (newName) return newName === hostOf(present)
  return cloudId !== undefined && cloudId === (await askSiteIdentity(present)).cloudId
}
