import type { ConnectionSummary } from '../../shared/connections/connections'

/** Connections whose credentials were refused when they were last used. */
const refused = new Set<string>()
let tell: (connectionId: string) => void = () => {}

/** `listener` hears of a connection whose credentials are refused from now on, or no longer are. */
export function onAccessChange(listener: (connectionId: string) => void): void {
  tell = listener
}

export function isAccessRefused(connectionId: string): boolean {
  return refused.has(connectionId)
}

/**
 * Learns from an answer what a connection's credentials are worth. A 403 may be about this one request, and what another
 * service says that is only reached along with it tells nothing.
 */
export function noteAccess(
  { id, providerId }: Partial<ConnectionSummary>,
  askedProviderId: string,
  statusCode: number,
): void {
  const isRefused = statusCode === 401
  if (!id || providerId !== askedProviderId || !(isRefused || statusCode < 300)) return
  if (refused.has(id) === isRefused) return
  if (isRefused) refused.add(id)
  else refused.delete(id)
  tell(id)
}
