import { serviceAddress } from '../http/serviceAddress'

const DEFAULT_ADDRESS = 'https://openrouter.ai/api/v1'

/** Tells the gateway which application asks. */
const gatewayRefererUrl = 'https://quartzmill.example'

/** Where the gateway answers. The environment may name another one, its path included. */
export function openRouterBaseUrl(setting?: string): string {
  return serviceAddress('QUARTZMILL_GATEWAY_URL', DEFAULT_ADDRESS, setting)
}

export function gatewayHeaders(apiKey: string, accept = 'application/json'): Record<string, string> {
  return { accept, authorization: `Bearer ${apiKey}` }
}

export function postHeaders(apiKey: string, accept?: string): Record<string, string> {
  return {
    ...gatewayHeaders(apiKey, accept),
    'content-type': 'application/json',
    'HTTP-Referer': gatewayRefererUrl,
    'X-Title': 'QuartzMill Desktop',
  }
}
