import { findProvider, isSynced } from '../../shared/connections/providers'

/** Whether a service can be had here and now. The page shows nothing of any other. */
export function isOffered(providerId: string, signedInToCloud: boolean): boolean {
  const connectedBy = findProvider(providerId)?.connectedBy
  return connectedBy === 'cloud' ? signedInToCloud : connectedBy !== undefined || isSynced(providerId)
}
