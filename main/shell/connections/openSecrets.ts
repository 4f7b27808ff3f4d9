import { askForKey } from '../../../platform/keyQuestion'
import { hasCloudSession } from '../../cloud/account/getCloudAuthController'
import { hasCredentialKey } from '../../store/connections/connectionSecrets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { broadcastSyncStatus } from '../sync/broadcastSyncStatus'

/**
 * Asks for the key to what is stored under it. Where nothing is, nobody is bothered with a question about a key store.
 */
export async function openSecrets(): Promise<void> {
  if (!hasCredentialKey() && !hasCloudSession()) return
  await askForKey()
  // Until now nobody knew which credentials are lost.
  broadcastSyncStatus(getActiveWorkspaceId())
}
