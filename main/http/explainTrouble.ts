import { findProvider } from '../../shared/providers'
import { AnswerLost } from './errors'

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
  return new Error(`${service} can't be reached (${error.message || error.code}).`, { cause: error })
}
