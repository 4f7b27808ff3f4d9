/*
 * Builds the status that the page gets by joining the stored sync state, the operations in
 * conflict and the workspace lists with what the caller knows of the running client. The stored
 * status is corrected first, and conflicts are weighed in after that. The workspaces of another
 * account are worked out once, then both kept out of the pending count and marked in the list.
 */
import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'
import { listBindings } from '../../store/cloud/cloudBindings'
import { findBoundWorkspace, listCloudWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { nameOfOperation } from '../../store/cloud/nameOfOperation'
import {
  ADOPTION_REQUIRED,
  findPendingCreation,
  listSetupOperations,
  type SetupOperation,
} from '../../store/cloud/setupOperations'
import { findSetupRevision } from '../../store/cloud/setupRevisions'
import { readSetupState } from '../../store/cloud/setupState'
import { listElsewhere } from './listElsewhere'
import { countChangesToSend } from './queueLocalChanges'
import type { CloudInventory } from './readCloudWorkspaces'

interface ClientState {
  isSyncing: boolean
  isSignedOut: boolean
  inventory: CloudInventory | undefined
}

/** What the page is told of setup sync. */
export function describeSetup(
  deviceId: string,
  { isSyncing, isSignedOut, inventory }: ClientState,
): CloudSetupSyncStatus {
  const { cursor, lastSyncedAt, ...last } = readSetupState(deviceId)
  // An earlier session's end is no news to whoever has signed in since.
  const { status, message } =
    last.status === 'signed_out' && !isSignedOut ? { status: 'idle' as const, message: null } : last
  const conflicts = listSetupOperations(deviceId, 'conflict').map(describeConflict)
  // Without an inventory this is empty, so no workspace is marked as elsewhere just because the
  // cloud's list isn't there.
  const elsewhere = listElsewhere(inventory)
  // The application may have ended in the middle of a sync.
  const ended = status === 'syncing' || status === 'conflict' ? 'idle' : status
  // A running sync goes before everything else, and conflicts show in the status only where it
  // would be idle. With a stored 'offline' and two conflicts the status stays 'offline', though
  // both are still listed. A stored 'conflict' whose conflicts are all gone comes out as 'idle'.
  return {
    status: isSyncing ? 'syncing' : ended === 'idle' && conflicts.length ? 'conflict' : ended,
    cursor,
    pendingOperations: countChangesToSend(deviceId, elsewhere),
    conflicts,
    bindings: listBindings(),
    workspaces: listCloudWorkspaces()
      .filter(({ isDeletedInCloud }) => !isDeletedInCloud)
      .map(({ id, cloudWorkspaceId, mode }) => ({
        localWorkspaceId: id,
        ...(cloudWorkspaceId && { cloudWorkspaceId }),
        mode,
        ...(elsewhere.some(workspace => workspace.id === id) && { isElsewhere: true }),
      })),
    availableWorkspaces: (inventory ?? []).map(workspace => ({
      ...workspace,
      ...(wasDeletedHere(workspace.id) && { wasDeletedHere: true }),
      ...(findPendingCreation(deviceId, workspace.localId) && { mayBeHere: true }),
    })),
    ...(lastSyncedAt && { lastSyncedAt }),
    ...(message && { message }),
  }
}

function wasDeletedHere(cloudWorkspaceId: string): boolean {
  // For a workspace with no stored revision the comparison below sees undefined, not null, so one
  // that was never known here isn't called deleted.
  const known = findSetupRevision({ entityType: 'workspace', cloudWorkspaceId, entityId: '' })
  return known?.deletedAt === null && !findBoundWorkspace(cloudWorkspaceId)
}

function describeConflict(operation: SetupOperation): CloudSetupSyncStatus['conflicts'][number] {
  const { operationId, entityType, entityId, code, currentRevision, cloudWorkspaceId } = operation
  const name = nameOfOperation(operation)
  return {
    operationId,
    entityType,
    entityId,
    ...(name && { name }),
    code: code ?? '',
    ...(code === ADOPTION_REQUIRED && cloudWorkspaceId && { cloudWorkspaceId }),
    ...(operation.deletedInCloud && { isDeletedInCloud: true }),
    currentRevision,
  }
}
