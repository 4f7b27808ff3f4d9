import type { IncomingHttpHeaders } from 'node:http'
import { request } from 'undici'
import { findProvider } from '../../shared/connections/providers'
import type { SiteAddress } from './accessSource'
import { backgroundSignal } from './background'
import { ProviderAuthError } from './errors'
import { explainTrouble } from './explainTrouble'
import { headerValue } from './headerValue'
import { isSecureAddress } from './isSecureAddress'
import { type ProviderReply, providerResponseJson } from './providerReply'
import { withProviderRequestSlot } from './providerSlots'
import { noteAccess } from './refusedAccess'
import { noteRefusedLease } from './refusedLeases'
import { type RetryOptions, retryProviderRequest } from './retryProviderRequest'
import { noteServiceTime } from './serviceTime'

export interface SignedAddress {
  url: string
  /** The headers with the credentials. */
  authorization: Record<string, string>
}

export interface ProviderRequest extends Omit<RetryOptions, 'prepare' | 'signal'> {
  /**
   * Asked just before the request goes out, and again before it is repeated: a lease may run out while the request
   * waits for its turn or for the end of a rate limit.
   */
  sign: () => SignedAddress | Promise<SignedAddress>
  method?: 'GET' | 'POST' | 'PUT'
  /** JSON text. */
  body?: string
  /** The longest wait for the headers, and the longest pause while the body arrives. */
  timeoutMs: number
  /** For a provider whose status doesn't tell whether it refused the credentials. */
  isRefusal?: (reply: ProviderReply, headers: IncomingHttpHeaders) => boolean | Promise<boolean>
}

const notSecure = (providerId: string) =>
  `${findProvider(providerId)?.name} is connected by an address without HTTPS. Connect it again.`

/**
 * One call to a provider's REST API at a site: it takes one of the site's slots, keeps it through retries, and yields
 * the answer's JSON. Redirects are failures, since they would carry the credentials elsewhere.
 */
export async function requestProvider<Answer>(
  providerId: 'jira' | 'confluence' | 'gitlab',
  site: SiteAddress,
  call: ProviderRequest,
): Promise<Answer | undefined> {
  const { sign, method = 'GET', body, timeoutMs, isRefusal } = call
  const signal = backgroundSignal()
  const service = `${providerId} ${site.connection.baseUrl}`
  let signed: SignedAddress
  let mayRenewLease = false
  const prepare = async () => {
    signed = await sign()
    // The address may come from an imported workspace or from the cloud: it is checked before credentials go there.
    if (!isSecureAddress(signed.url)) throw new ProviderAuthError(notSecure(providerId))
  }
  const requestOnce = async () => {
    const headers = {
      accept: 'application/json',
      'accept-encoding': 'gzip',
      ...(body !== undefined && { 'content-type': 'application/json' }),
      ...signed.authorization,
    }
    const timeouts = { headersTimeout: timeoutMs, bodyTimeout: timeoutMs }
    const sentAt = Date.now()
    const response = await request(signed.url, { method, headers, body, signal, ...timeouts })
    noteServiceTime(site, headerValue(response.headers.date), sentAt)
    const reply = providerResponseJson(response, service)
    const isRefused = isRefusal ? await isRefusal(reply, response.headers) : reply.statusCode === 401
    // A 401 that refuses no credentials is about this one request, as a 403 is.
    if (isRefused || reply.statusCode !== 401)
      noteAccess(site.connection, providerId, isRefused ? 401 : reply.statusCode)
    mayRenewLease = isRefused && noteRefusedLease(signed.authorization)
    return { ...reply, isRefused }
  }
  try {
    const send = () => retryProviderRequest<Answer>(requestOnce, { ...call, signal, prepare })
    return await withProviderRequestSlot(service, () =>
      // Another lease may do where one was refused, so that the request is signed and sent once more.
      send().catch(error => {
        if (!mayRenewLease) throw error
        return send()
      }),
    )
  } catch (error) {
    throw explainTrouble(providerId, error)
  }
}
