import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'

/** Whether a workspace is bound to the cloud of another account: it waits for that one to sign in again. */
export function isElsewhere(
  { cloudWorkspaceId }: { cloudWorkspaceId?: string },
  inventory: CloudSetupSyncStatus['availableWorkspaces'],
): boolean {
  return cloudWorkspaceId !== undefined && !inventory.some(({ id }) => id === cloudWorkspaceId)
}
