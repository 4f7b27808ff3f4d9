/** A failure that trying again can't mend: the provider refused the credentials, or the sync was cancelled. */
export class ProviderAuthError extends Error {
  override name = 'ProviderAuthError'
}
