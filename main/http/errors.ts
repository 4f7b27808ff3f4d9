import { SYNC_CANCELLED } from '../../shared/sync/sync'

/** A provider answered that it failed. The message is what the user reads; callers go by the status. */
export class ProviderError extends Error {
  override name = 'ProviderError'

  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message)
  }
}

/** A failure that trying again can't mend: the provider refused the credentials, or the sync was cancelled. */
export class ProviderAuthError extends Error {
  override name = 'ProviderAuthError'
}

/** Whoever cancels a sync stops all that it was doing: its requests, and the steps between them. */
export class SyncCancelled extends ProviderAuthError {
  override name = 'SyncCancelled'

  constructor(options?: ErrorOptions) {
    super(SYNC_CANCELLED, options)
  }
}

/** Nobody knows whether a request arrived that must not go out twice: its answer never came. */
export class AnswerLost extends Error {
  override name = 'AnswerLost'
}

/** Nothing came through to a service, or nothing came back in time. */
export class ServiceUnreachable extends Error {
  override name = 'ServiceUnreachable'
}

/** Whether the provider ended a request with one of these HTTP statuses. */
export function failedWith(error: unknown, ...statuses: number[]): boolean {
  return error instanceof ProviderError && statuses.includes(error.status)
}

/** Whether it may be over in some minutes: no connection, no credits, or a service that has too much to do. */
export function mayPass(error: unknown): boolean {
  if (error instanceof ProviderError) return [402, 408, 429].includes(error.status) || error.status >= 500
  return error instanceof ServiceUnreachable
}

/** Whether the provider took longer than it was given, as the request itself or its explanation says. */
export function tookTooLong(error: unknown): boolean {
  const { code, cause } = error as NodeJS.ErrnoException
  if (cause) return tookTooLong(cause)
  return code === 'UND_ERR_HEADERS_TIMEOUT' || code === 'UND_ERR_BODY_TIMEOUT'
}
