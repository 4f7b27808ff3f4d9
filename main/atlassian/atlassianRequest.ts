import type { IncomingHttpHeaders } from 'node:http'
import type { ConnectionSummary } from '../../shared/connections'
import { findProvider } from '../../shared/providers'
import { currentAccess, type Site } from '../http/accessSource'
import { headerValue } from '../http/headerValue'
import type { ProviderReadAccess, ReadCapability } from '../http/providerAccess'
import { requestProvider } from '../http/requestProvider'
import { refusalText } from './refusalText'

const TIMEOUT_MS = 20_000

export interface AtlassianRequestOptions {
  method?: 'GET' | 'POST' | 'PUT'
  /** JSON text. */
  body?: string
  /** The answer says nothing of interest and is not read. */
  allowEmptyResponse?: boolean
  /** For what must not happen twice. The answer is then nothing when it can't be read. */
  sendOnce?: boolean
}

/** What sets Jira and Confluence apart: both are reached at the same site, with the same credentials. */
export interface AtlassianService {
  providerId: 'jira' | 'confluence'
  capability: ReadCapability
  missingAddress: string
  wrongLease: string
  /** Leases are refused for anything but reading. */
  readOnlyLease?: string
  authErrorMessage: string
}

export async function atlassianRequest<Answer>(
  service: AtlassianService,
  site: Site,
  path: string,
  { method = 'GET', body, allowEmptyResponse, sendOnce }: AtlassianRequestOptions = {},
): Promise<Answer> {
  const { providerId, readOnlyLease, authErrorMessage } = service
  const answer = await requestProvider<Answer>(providerId, site, {
    async sign() {
      const signedBy = await currentAccess(site.access)
      const { base, authorization } = signIn(service, site.connection, signedBy)
      if (typeof signedBy !== 'string' && readOnlyLease && method !== 'GET') throw new Error(readOnlyLease)
      return { url: base + path, authorization: { authorization } }
    },
    method,
    body,
    timeoutMs: TIMEOUT_MS,
    isRefusal: isAnonymous,
    authErrorMessage,
    failureMessage: (status, text) => refusalText(findProvider(providerId)!.name, status, text),
    emptyResponse: allowEmptyResponse,
    sendOnce,
  })
  return answer as Answer
}

function signIn(
  { capability, missingAddress, wrongLease }: AtlassianService,
  { baseUrl, accountEmail }: ConnectionSummary,
  access: ProviderReadAccess,
): { base: string; authorization: string } {
  if (typeof access === 'string') {
    if (!baseUrl || !accountEmail) throw new Error(missingAddress)
    return { base: baseUrl, authorization: basicAuthorization(accountEmail, access) }
  }
  if (access.capability !== capability) throw new Error(wrongLease)
  return { base: access.apiBase, authorization: `Bearer ${access.accessToken}` }
}

export function basicAuthorization(email: string, apiToken: string): string {
  return `Basic ${Buffer.from(`${email}:${apiToken}`).toString('base64')}`
}

/**
 * An expired token makes the caller anonymous, who is told of empty lists with a good status. Taken at their word,
 * they would read as "all deleted".
 */
function isAnonymous(headers: IncomingHttpHeaders): boolean {
  return headerValue(headers['x-seraph-loginreason']) === 'AUTHENTICATED_FAILED'
}
