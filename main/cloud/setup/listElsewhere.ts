import { listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import type { SyncedWorkspace } from './findLocalChanges'
import type { CloudInventory } from './readCloudWorkspaces'

/** The workspaces that belong to another account, and wait for that one to sign in again. */
export function listElsewhere(inventory: CloudInventory | undefined): SyncedWorkspace[] {
  if (!inventory) return []
  const ids = new Set(inventory.map(({ id }) => id))
  return listSyncedWorkspaces().filter(({ cloudWorkspaceId }) => !ids.has(cloudWorkspaceId))
}
