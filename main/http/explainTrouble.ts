import { findProvider } from '../../shared/providers'

/** Trouble on the way is reported in the network's own words, which few people know. */
export function explainTrouble(providerId: string, error: unknown): unknown {
  if (!(error instanceof Error && 'code' in error && typeof error.code === 'string')) return error
  return new Error(`${findProvider(providerId)?.name} can't be reached (${error.message || error.code}).`, {
    cause: error,
  })
}
