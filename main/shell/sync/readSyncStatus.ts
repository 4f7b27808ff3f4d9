import type { WorkspaceSyncStatus } from '../../../shared/sync'
import { getWorkspaceSyncStatus } from '../../store/sync/workspaceSyncStatus'
import { nextCheckAt } from './autoSyncSchedule'

/** What the page is told of a workspace's syncs. */
export function readSyncStatus(workspaceId: string): WorkspaceSyncStatus {
  const status = getWorkspaceSyncStatus(workspaceId)
  const providers = status.providers.map(row => ({
    ...row,
    nextCheckAt: nextCheckAt(workspaceId, row.providerId),
  }))
  return { ...status, providers }
}
