import { promisify } from 'node:util'
import { gunzip } from 'node:zlib'
import type { Dispatcher } from 'undici'
import { headerValue } from './headerValue'
import { noteRateLimitHeaders } from './providerSlots'

const unzip = promisify(gunzip)

/** One attempt's answer, as the retry loop takes it. */
export interface ProviderReply {
  statusCode: number
  retryAfter?: string
  bodyText?: () => Promise<string>
  json: () => Promise<unknown>
  /** Lets go of a body that nobody reads, so that its connection can serve the next request. */
  discard?: () => void
}

/** Without a service, as for the LLM gateway, the reply's rate-limit headers hold nobody back. */
export function providerResponseJson(response: Dispatcher.ResponseData, service?: string): ProviderReply {
  const { statusCode, headers, body } = response
  if (service) noteRateLimitHeaders(service, headers)
  const bodyText = async () => {
    if (headerValue(headers['content-encoding']) !== 'gzip') return body.text()
    return (await unzip(await body.arrayBuffer())).toString()
  }
  return {
    statusCode,
    retryAfter: headerValue(headers['retry-after']),
    bodyText,
    json: async () => JSON.parse(await bodyText()),
    discard: () => void body.dump(),
  }
}
