import { findProvider } from '../../shared/connections/providers'
import { AnswerLost } from './errors'

const WORDS: Record<string, string> = {
  ENOTFOUND: 'no such address, or no network',
  EAI_AGAIN: 'no network',
  ENETUNREACH: 'no network',
  ECONNREFUSED: 'nobody answers there',
  ECONNRESET: 'the connection broke',
  UND_ERR_SOCKET: 'the connection broke',
  ETIMEDOUT: 'no answer in time',
  UND_ERR_CONNECT_TIMEOUT: 'no answer in time',
  UND_ERR_HEADERS_TIMEOUT: 'no answer in time',
  UND_ERR_BODY_TIMEOUT: 'no answer in time',
}

/** Trouble on the way is reported in the network's or the parser's own words, which few people know. */
export function explainTrouble(providerId: string, error: unknown): unknown {
  const service = findProvider(providerId)?.name
  if (error instanceof AnswerLost) {
    const { message } = explainTrouble(providerId, error.cause) as Error
    return new AnswerLost(message, { cause: error.cause })
  }
  // Such as the page of a login, of a proxy or of a site under maintenance.
  if (error instanceof SyntaxError)
    return new Error(`${service} answered with a web page instead of data.`, { cause: error })
  if (!(error instanceof Error && 'code' in error && typeof error.code === 'string')) return error
  return new Error(`${service} can't be reached (${WORDS[error.code] ?? (error.message || error.code)}).`, {
    cause: error,
  })
}
