import type { IncomingHttpHeaders } from 'node:http'
import { Refusal } from '../support/site/Refusal'
import type { Site } from './site'
import type { SiteUser } from './siteData'

/**
 * Who asks. A wrong or expired API token makes a caller anonymous, and only a header says so; a wrong bearer
 * token is turned away at the gateway.
 */
export function readCaller(site: Site, headers: IncomingHttpHeaders): { caller?: SiteUser; failed: boolean } {
  const [scheme = '', secret = ''] = (headers.authorization ?? '').split(' ')
  if (!scheme) return { failed: false }
  if (scheme.toLowerCase() === 'bearer') {
    const caller = site.users.find(({ accountId }) => accountId === site.bearerTokens.get(secret))
    if (!caller) throw new Refusal(401, { code: 401, message: 'Unauthorized' })
    return { caller, failed: false }
  }
  const [email = '', ...token] = Buffer.from(secret, 'base64').toString().split(':')
  const caller = site.users.find(
    user =>
      user.active && user.apiToken === token.join(':') && user.email.toLowerCase() === email.toLowerCase(),
  )
  return { caller, failed: !caller }
}
