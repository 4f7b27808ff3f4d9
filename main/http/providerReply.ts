import { promisify } from 'node:util'
import { gunzip } from 'node:zlib'
import type { Dispatcher } from 'undici'
import { headerValue } from './headerValue'
import { noteRateLimitHeaders } from './providerSlots'

const unzip = promisify(gunzip)

/** One attempt's answer, as the retry loop takes it. */
export interface ProviderReply {
  statusCode: number
  /** Whether the credentials were refused, where the status alone doesn't tell it. */
  isRefused?: boolean
  retryAfter?: string
  /** Where the provider would send us on to. */
  location?: string
  bodyText?: () => Promise<string>
  json: () => Promise<unknown>
  /** Lets go of a body that nobody reads, so that its connection can serve the next request. */
  discard?: () => void
}

/** Without a service, as for the LLM gateway, the reply's rate-limit headers hold nobody back. */
export function providerResponseJson(response: Dispatcher.ResponseData, service?: string): ProviderReply {
  const { statusCode, headers, body } = response
  if (service) noteRateLimitHeaders(service, headers)
  const readText = async () => {
    if (headerValue(headers['content-encoding']) !== 'gzip') return body.text()
    return (await unzip(await body.arrayBuffer())).toString()
  }
  let text: Promise<string> | undefined
  const bodyText = () => {
    text ??= readText()
    return text
  }
  return {
    statusCode,
    retryAfter: headerValue(headers['retry-after']),
    location: headerValue(headers.location),
    bodyText,
    json: async () => JSON.parse(await bodyText()),
    discard: () => void body.dump(),
  }
}
