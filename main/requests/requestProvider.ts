import type { IncomingHttpHeaders } from 'node:http'
import { request } from 'undici'
import { providerResponseJson } from './providerReply'
import { withProviderRequestSlot } from './providerSlots'
import { type RetryOptions, retryProviderRequest } from './retryProviderRequest'

export interface ProviderRequest extends RetryOptions {
  method?: 'GET' | 'POST' | 'PUT'
  authorization: Record<string, string>
  /** JSON text. */
  body?: string
  /** The longest wait for the headers, and the longest pause while the body arrives. */
  timeoutMs: number
  /** For a provider that refuses credentials under a good status: tells it by the headers. */
  isRefusal?: (headers: IncomingHttpHeaders) => boolean
}

/**
 * One call to a provider's REST API: it takes one of the provider's slots, keeps it through retries, and yields
 * the answer's JSON. Redirects are failures, since they would carry the credentials elsewhere.
 */
export function requestProvider<Answer>(
  providerId: 'jira' | 'confluence' | 'gitlab',
  url: string,
  call: ProviderRequest,
): Promise<Answer | undefined> {
  const { method = 'GET', authorization, body, timeoutMs, isRefusal, signal } = call
  const headers = {
    accept: 'application/json',
    'accept-encoding': 'gzip',
    ...(body !== undefined && { 'content-type': 'application/json' }),
    ...authorization,
  }
  const requestOnce = async () => {
    const timeouts = { headersTimeout: timeoutMs, bodyTimeout: timeoutMs }
    const response = await request(url, { method, headers, body, signal, ...timeouts })
    const reply = providerResponseJson(response, providerId)
    return isRefusal?.(response.headers) ? { ...reply, statusCode: 401 } : reply
  }
  return withProviderRequestSlot(providerId, () => retryProviderRequest<Answer>(requestOnce, call))
}
