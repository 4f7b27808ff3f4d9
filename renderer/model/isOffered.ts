import { findProvider, isSynced } from '../../shared/connections/providers'

/** Whether a service can be connected now. The page shows nothing of the others. */
export function isOffered(providerId: string, signedInToCloud: boolean): boolean {
  const connectedBy = findProvider(providerId)?.connectedBy
  return connectedBy === 'cloud' ? signedInToCloud : connectedBy !== undefined || isSynced(providerId)
}
