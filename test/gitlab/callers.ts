/*
 * Reads a token from a request's headers and finds the user it belongs to. `findCaller` takes the
 * token as already read: none at all means an anonymous caller, who goes on as undefined, while
 * under "/api/" an unknown or too weak one ends in a thrown refusal.
 */
import type { IncomingHttpHeaders } from 'node:http'
import { Refusal } from '../support/site/Refusal'
import { refuse } from './refusals'
import type { Site } from './site'
import type { GitLabUser, Permission } from './siteData'

/** A token comes in a header of its own, as a bearer token, or as the password that git sends with any name. */
export function readToken({
  authorization = '',
  'private-token': own,
}: IncomingHttpHeaders): string | undefined {
  const [scheme, secret = ''] = authorization.split(' ')
  // Basic credentials decode to "name:password". Only the first colon parts them, so "git:a:b"
  // gives "a:b".
  if (scheme?.toLowerCase() === 'basic')
    return Buffer.from(secret, 'base64').toString().split(':').slice(1).join(':')
  return own?.toString() ?? (secret || undefined)
}

const NEEDED: Record<Permission, RegExp> = {
  'User: Read': /^\/api\/v4\/user$/,
  'Merge Request: Read': /\/merge_requests$/,
}

export function findCaller(site: Site, token: string | undefined, path: string): GitLabUser | undefined {
  if (token === undefined) return
  const leasedTo = site.bearerTokens.get(token)
  const caller = site.users.find(user => user.token === token || user.id === leasedTo)
  // Outside the API a wrong token looks the same as none: undefined.
  if (!path.startsWith('/api/')) return caller
  if (!caller) throw refuse(401, '401 Unauthorized', 'nobody has this token')
  // Without `scopes` this compares undefined with false, so the token passes; an empty list is
  // refused.
  if (caller.scopes?.includes('read_api') === false) {
    const body = {
      error: 'insufficient_scope',
      error_description: 'The request requires higher privileges than provided by the access token.',
      scope: 'api read_api',
    }
    throw new Refusal(403, body, 'the token may not read the API')
  }
  const lacking = caller.lacks?.find(permission => NEEDED[permission].test(path))
  if (lacking) {
    const body = {
      error: 'insufficient_granular_scope',
      error_description: `Access denied: this fine-grained token lacks the permission "${lacking}".`,
    }
    throw new Refusal(403, body, `the token lacks "${lacking}"`)
  }
  return caller
}
