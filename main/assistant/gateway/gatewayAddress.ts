const DEFAULT_ADDRESS = 'https://openrouter.ai/api/v1'

/** Tells the gateway which application asks. */
const gatewayRefererUrl = 'https://quartzmill.example'

/** The setting names another gateway, its path included. The key goes there, so it has to be HTTPS, or this machine. */
export function openRouterBaseUrl(setting = process.env.QUARTZMILL_GATEWAY_URL): string {
  const address = setting?.trim()
  if (!address) return DEFAULT_ADDRESS
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (url?.protocol !== 'https:' && !(url?.protocol === 'http:' && url.hostname === 'localhost'))
    throw new Error('QUARTZMILL_GATEWAY_URL must be an HTTPS address.')
  return address.replace(/\/+$/, '')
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
