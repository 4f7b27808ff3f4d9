import type { IncomingHttpHeaders } from 'node:http'
import type { ConnectionSummary } from '../../shared/connections/connections'
import { findProvider } from '../../shared/connections/providers'
import { currentAccess, type Site } from '../http/accessSource'
import { headerValue } from '../http/headerValue'
import type { ProviderReadAccess, ReadCapability } from '../http/providerAccess'
import type { ProviderReply } from '../http/providerReply'
import { type ProviderRequest, requestProvider } from '../http/requestProvider'
import { MISSING_SCOPE, tellsMissingScope } from './missingScope'
import { refusalText } from './refusalText'
import { movedTo, newNameOf } from './siteNames'

const TIMEOUT_MS = 20_000

export interface AtlassianQuestion {
  method?: 'GET' | 'POST'
  /** JSON text. */
  body?: string
}

export interface AtlassianChange {
  method: 'POST' | 'PUT'
  /** JSON text. */
  body: string
  /** Whether the answer says nothing of interest, and isn't read. */
  allowEmptyResponse?: boolean
  /** Whether the change must not be sent again after a failure, because it must not happen twice. */
  sendOnce?: boolean
}

type Sent = Partial<Omit<AtlassianChange, 'method'>> & Pick<ProviderRequest, 'method'>

/**
 * What sets requests to Jira and Confluence apart. Both are reached at the same site with the same credentials. The
 * sentences are those that the user reads.
 */
export interface AtlassianService {
  providerId: 'jira' | 'confluence'
  capability: ReadCapability
  missingAddress: string
  wrongLease: string
  /** Said when something is to be changed with a lease. Without it, leases may change things, too. */
  readOnlyLease?: string
  authErrorMessage: string
  /** Said of tokens with scopes, if the service can't be reached with them. */
  wrongToken?: string
}

/** Asks for something that has to be answered. */
export async function askAtlassian<Answer>(
  service: AtlassianService,
  site: Site,
  path: string,
  question?: AtlassianQuestion,
): Promise<Answer> {
  const answer = await send<Answer>(service, site, path, question)
  if (answer === undefined) throw new Error(`${findProvider(service.providerId)!.name} answered nothing.`)
  return answer
}

/** Changes something. An answer that is missing or can't be read is no failure, since the change was made. */
export function changeAtlassian<Answer>(
  service: AtlassianService,
  site: Site,
  path: string,
  change: AtlassianChange,
): Promise<Answer | undefined> {
  return send<Answer>(service, site, path, change)
}

function send<Answer>(
  service: AtlassianService,
  site: Site,
  path: string,
  { method = 'GET', body, allowEmptyResponse, sendOnce }: Sent = {},
): Promise<Answer | undefined> {
  const { providerId, readOnlyLease, authErrorMessage } = service
  return requestProvider<Answer>(providerId, site, {
    async sign() {
      const signedBy = await currentAccess(site.access)
      const { base, authorization } = signIn(service, site.connection, signedBy)
      if (typeof signedBy !== 'string' && readOnlyLease && method !== 'GET') throw new Error(readOnlyLease)
      return { url: base + path, authorization: { authorization } }
    },
    method,
    body,
    timeoutMs: TIMEOUT_MS,
    isRefusal,
    authErrorMessage,
    failureMessage(status, text, location) {
      // A 401 that refuses the credentials is told by `authErrorMessage`, so this one is about the token's scopes.
      if (status === 401) return MISSING_SCOPE
      const newName = newNameOf(site.connection.baseUrl ?? '', location)
      return newName ? movedTo(newName) : refusalText(findProvider(providerId)!.name, status, text)
    },
    emptyResponse: allowEmptyResponse,
    sendOnce,
  })
}

function signIn(
  { capability, missingAddress, wrongLease, wrongToken }: AtlassianService,
  { baseUrl, accountEmail }: ConnectionSummary,
  access: ProviderReadAccess,
): { base: string; authorization: string } {
  if (typeof access !== 'string' && access.mode === 'bearer') {
    if (access.capability !== capability) throw new Error(wrongLease)
    return { base: access.apiBase, authorization: `Bearer ${access.accessToken}` }
  }
  if (!baseUrl || !accountEmail) throw new Error(missingAddress)
  if (typeof access === 'string')
    return { base: baseUrl, authorization: basicAuthorization(accountEmail, access) }
  if (wrongToken) throw new Error(wrongToken)
  return { base: access.apiBase, authorization: basicAuthorization(accountEmail, access.accessToken) }
}

export function basicAuthorization(email: string, apiToken: string): string {
  return `Basic ${Buffer.from(`${email}:${apiToken}`).toString('base64')}`
}

/**
 * What Jira's header says of a failed sign-in. The second is said after several failures, until the person has signed
 * in with a browser.
 */
const LOGIN_FAILURES = ['AUTHENTICATED_FAILED', 'AUTHENTICATION_DENIED']

/**
 * Whether an answer means that the credentials are refused, whatever its status. An expired token makes the caller
 * anonymous, and Jira answers such callers with empty lists. Taken at their word, these would read as "all deleted".
 */
async function isRefusal(reply: ProviderReply, headers: IncomingHttpHeaders): Promise<boolean> {
  if (LOGIN_FAILURES.includes(headerValue(headers['x-seraph-loginreason']) ?? '')) return true
  return reply.statusCode === 401 && !tellsMissingScope((await reply.bodyText?.()) ?? '')
}
