import { KeyStoreLocked } from '../../../platform/KeyStoreLocked'
import { isKeyAwaited } from '../../../platform/keyQuestion'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { findProvider } from '../../../shared/connections/providers'
import { isAccessRefused } from '../../http/refusedAccess'
import { readSecret } from '../../store/connections/connectionSecrets'

/** True while a connection can't be used for want of good credentials: they were refused, or are no longer here. */
export function hasLostAccess({ id, providerId, status, authMode }: ConnectionSummary): boolean {
  if (status !== 'connected') return false
  const secretName = authMode === 'cloud' ? undefined : findProvider(providerId)?.secretName
  return isAccessRefused(id) || (secretName !== undefined && !isKeyAwaited() && !holdsSecret(id, secretName))
}

/** What lies behind a locked key store counts as held: connecting anew would be no help. */
function holdsSecret(connectionId: string, name: string): boolean {
  try {
    return readSecret(connectionId, name) !== undefined
  } catch (error) {
    return error instanceof KeyStoreLocked
  }
}
