import type { IncomingHttpHeaders } from 'node:http'
import { Refusal } from '../support/site/Refusal'
import { needScope } from './edge'
import type { AskedRequest, Site } from './site'
import type { SiteUser } from './siteData'

const unauthorized = () => new Refusal(401, { code: 401, message: 'Unauthorized' })

/**
 * Who asks. A wrong or expired API token makes a caller anonymous, and only a header says so; a wrong bearer
 * token is turned away at the gateway.
 */
export function readCaller(
  site: Site,
  headers: IncomingHttpHeaders,
  asked: AskedRequest,
): { caller?: SiteUser; failed: boolean } {
  const [scheme = '', secret = ''] = (headers.authorization ?? '').split(' ')
  if (!scheme) return { failed: false }
  if (scheme.toLowerCase() === 'bearer') {
    const caller = site.users.find(({ accountId }) => accountId === site.bearerTokens.get(secret))
    if (!caller) throw unauthorized()
    return { caller, failed: false }
  }
  const [email = '', ...token] = Buffer.from(secret, 'base64').toString().split(':')
  const caller = site.users.find(
    user =>
      user.active && user.apiToken === token.join(':') && user.email.toLowerCase() === email.toLowerCase(),
  )
  if (asked.gateway) {
    if (!caller?.scopes || asked.gateway !== site.settings.cloudId) throw unauthorized()
    needScope(caller, asked)
  } else if (caller?.scopes) return { failed: true }
  return { caller, failed: !caller }
}
