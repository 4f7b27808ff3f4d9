import { findProvider } from '../../shared/providers'

/** Trouble on the way is reported in the network's or the parser's own words, which few people know. */
export function explainTrouble(providerId: string, error: unknown): unknown {
  const service = findProvider(providerId)?.name
  // Such as the page of a login, of a proxy or of a site under maintenance.
  if (error instanceof SyntaxError)
    return new Error(`${service} answered with a web page instead of data.`, { cause: error })
  if (!(error instanceof Error && 'code' in error && typeof error.code === 'string')) return error
  return new Error(`${service} can't be reached (${error.message || error.code}).`, { cause: error })
}
