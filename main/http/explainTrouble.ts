import { findProvider } from '../../shared/connections/providers'
import { AnswerLost, ServiceUnreachable } from './errors'

const WORDS: Record<string, string> = {
  ERR_INVALID_URL: 'that is no web address',
  ENOTFOUND: 'no such address, or no network',
  EAI_AGAIN: 'no network',
  ENETUNREACH: 'no network',
  // A machine that has just woken up takes a moment to be back in its network.
  ENETDOWN: 'no network',
  EADDRNOTAVAIL: 'no network',
  // A company's own addresses can't be reached while its VPN is off.
  EHOSTUNREACH: 'no network leads there',
  ECONNREFUSED: 'nobody answers there',
  ECONNRESET: 'the connection broke',
  EPIPE: 'the connection broke',
  UND_ERR_SOCKET: 'the connection broke',
  UND_ERR_PRX_CONN: 'the proxy broke the connection',
  ETIMEDOUT: 'no answer in time',
  UND_ERR_CONNECT_TIMEOUT: 'no answer in time',
  UND_ERR_HEADERS_TIMEOUT: 'no answer in time',
  UND_ERR_BODY_TIMEOUT: 'no answer in time',
  CERT_HAS_EXPIRED: 'its certificate has expired',
  ERR_TLS_CERT_ALTNAME_INVALID: 'its certificate is for another address',
  UND_ERR_PRX_TLS: 'its certificate is for another address',
}

/** Puts trouble on the way into words that people know, unlike those of the network and the parser. */
export function explainTrouble(providerId: string, error: unknown): unknown {
  const service = findProvider(providerId)?.name
  if (error instanceof AnswerLost) {
    const { message } = explainTrouble(providerId, error.cause) as Error
    return new AnswerLost(message, { cause: error.cause })
  }
  // What can't be parsed is a web page: that of a login, of a proxy or of a site under maintenance.
  if (error instanceof SyntaxError)
    return new Error(`${service} answered with a web page instead of data.`, { cause: error })
  if (!(error instanceof Error && 'code' in error && typeof error.code === 'string')) return error
  const words = WORDS[error.code] ?? wordsForKind(error.code, error.message)
  return new ServiceUnreachable(`${service} can't be reached (${words}).`, { cause: error })
}

function wordsForKind(code: string, message: string): string {
  const [, refusal] = /^Proxy response \((\d+)\)/.exec(message) ?? []
  if (refusal) return `the proxy answered HTTP ${refusal}`
  // There are many reasons why nobody whom this machine knows vouches for a certificate.
  if (/CERT|VERIFY/.test(code)) return "its certificate isn't trusted on this computer"
  if (/SSL|EPROTO/.test(code)) return 'there is no HTTPS at that address'
  return message || code
}
