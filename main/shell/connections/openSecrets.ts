import { askForKey } from '../../../platform/keyQuestion'
import { hasCloudSession } from '../../cloud/account/getCloudAuthController'
import { hasCredentialKey } from '../../store/connections/connectionSecrets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { broadcastSyncStatus } from '../sync/broadcastSyncStatus'

/** Only where something is stored under the key: nobody else is bothered with a question about a key store. */
export async function openSecrets(): Promise<void> {
  if (!hasCredentialKey() && !hasCloudSession()) return
  await askForKey()
  // Only now it shows which credentials are lost.
  broadcastSyncStatus(getActiveWorkspaceId())
}
