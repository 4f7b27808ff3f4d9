import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'
import { listBindings } from '../../store/cloud/cloudBindings'
import { listCloudWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { nameOfOperation } from '../../store/cloud/nameOfOperation'
import { countPendingSetupOperations, listSetupOperations } from '../../store/cloud/setupOperations'
import { readSetupState } from '../../store/cloud/setupState'

/** What the page is told of setup sync. The cloud's own workspaces are not known here. */
export function describeSetup(deviceId: string, isSyncing: boolean): CloudSetupSyncStatus {
  const { cursor, status, message, lastSyncedAt } = readSetupState(deviceId)
  const conflicts = listSetupOperations(deviceId, 'conflict').map(operation => {
    const { operationId, entityType, entityId, code, currentRevision } = operation
    const name = nameOfOperation(operation)
    return { operationId, entityType, entityId, ...(name && { name }), code: code ?? '', currentRevision }
  })
  // The application may have ended in the middle of a sync.
  const ended = status === 'syncing' || status === 'conflict' ? 'idle' : status
  return {
    status: isSyncing ? 'syncing' : ended === 'idle' && conflicts.length ? 'conflict' : ended,
    cursor,
    pendingOperations: countPendingSetupOperations(deviceId),
    conflicts,
    bindings: listBindings(),
    workspaces: listCloudWorkspaces()
      .filter(({ isDeletedInCloud }) => !isDeletedInCloud)
      .map(({ id, cloudWorkspaceId, mode }) => ({
        localWorkspaceId: id,
        ...(cloudWorkspaceId && { cloudWorkspaceId }),
        mode,
      })),
    availableWorkspaces: [],
    ...(lastSyncedAt && { lastSyncedAt }),
    ...(message && { message }),
  }
}
