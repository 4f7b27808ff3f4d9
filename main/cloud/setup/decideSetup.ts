import type {
  CloudSyncConflictResolution,
  CloudWorkspaceAdoption,
} from '../../../shared/cloud/cloudSetupSync'
import { findBoundWorkspace, findCloudWorkspace } from '../../store/cloud/cloudWorkspaces'
import {
  ADOPTION_REQUIRED,
  deleteSetupOperation,
  findPendingCreation,
  findSetupConflict,
  insertSetupOperation,
  markSetupOperation,
  type SetupOperation,
  settleOperationsBeforeAdoption,
} from '../../store/cloud/setupOperations'
import { dropSetupRevision, writeSetupRevision } from '../../store/cloud/setupRevisions'
import { FIRST_CURSOR, writeSetupState } from '../../store/cloud/setupState'
import { inTransaction } from '../../store/database'
import { contentHash } from './contentHash'

/** Queues a workspace to join the cloud. Open questions about it are settled by that. */
export function adoptWorkspace(deviceId: string, input: CloudWorkspaceAdoption): void {
  const { workspaceId, mode, cloudWorkspaceId } = input
  const workspace = findCloudWorkspace(workspaceId)
  if (!workspace) throw new Error('Workspace not found.')
  const isManaged = workspace.cloudWorkspaceId !== null && !workspace.isDeletedInCloud
  if (isManaged && mode === 'create') throw new Error('This workspace is already cloud-managed.')
  const holder = mode === 'match' ? findBoundWorkspace(cloudWorkspaceId!) : undefined
  if (holder && holder.id !== workspaceId)
    throw new Error(`This cloud workspace already belongs to ${holder.name}.`)

  const isMatch = mode === 'match'
  // A creation that waits may have arrived, and only the answer was lost. A second one would make another workspace.
  if (!isMatch && findPendingCreation(deviceId, workspaceId)) return

  const { name, slug, icon, sortOrder, cloudRevision } = workspace
  const own = { name, slug, icon, sortOrder }
  const data = isMatch ? { adoption: mode, matchWorkspaceId: cloudWorkspaceId } : { adoption: mode, ...own }
  inTransaction(() => {
    settleOperationsBeforeAdoption(workspaceId, cloudWorkspaceId)
    insertSetupOperation(deviceId, {
      entityType: 'workspace',
      entityId: workspaceId,
      localWorkspaceId: workspaceId,
      action: 'upsert',
      ...(isMatch && { cloudWorkspaceId }),
      expectedRevision: isMatch ? cloudRevision : 0,
      dataJson: JSON.stringify(data),
      ...(!isMatch && { contentHash: contentHash('workspace', own) }),
    })
  })
}

export function resolveConflict(
  deviceId: string,
  { operationId, resolution }: CloudSyncConflictResolution,
): void {
  const conflict = findSetupConflict(deviceId, operationId)
  if (!conflict) throw new Error('Sync conflict not found.')
  inTransaction(() => {
    if (conflict.code === ADOPTION_REQUIRED) decideRestore(deviceId, conflict, resolution)
    else if (resolution === 'keep_cloud') keepCloud(deviceId, conflict)
    else keepLocal(deviceId, conflict)
  })
}

/** Decides about a workspace of the cloud that bears the id of one which is here and in no cloud. */
function decideRestore(
  deviceId: string,
  conflict: SetupOperation,
  resolution: CloudSyncConflictResolution['resolution'],
): void {
  const { entityId: workspaceId, cloudWorkspaceId } = conflict
  if (resolution === 'keep_local') {
    // The code stays, so that nobody is asked again. The cloud's comes down beside the one that is here.
    markSetupOperation(conflict, 'superseded', conflict)
    writeSetupState(deviceId, 'idle', { cursor: FIRST_CURSOR })
  } else if (findCloudWorkspace(workspaceId))
    adoptWorkspace(deviceId, { workspaceId, mode: 'match', cloudWorkspaceId: cloudWorkspaceId! })
  else readAgain(deviceId, conflict)
}

function keepCloud(deviceId: string, conflict: SetupOperation): void {
  const { entityType, entityId, parentId, cloudWorkspaceId, currentRevision } = conflict
  if (cloudWorkspaceId) {
    const entity = { entityType, entityId, cloudWorkspaceId, ...(parentId && { parentId }) }
    // Earlier states of the record are passed over: one of them may stand in the way of another record.
    if (currentRevision === null) dropSetupRevision(entity)
    else writeSetupRevision(entity, currentRevision, null)
  }
  readAgain(deviceId, conflict)
}

function readAgain(deviceId: string, conflict: SetupOperation): void {
  deleteSetupOperation(conflict)
  writeSetupState(deviceId, 'idle', { cursor: FIRST_CURSOR })
}

/** Sends the record again, over what the cloud has now. */
function keepLocal(deviceId: string, conflict: SetupOperation): void {
  const { currentRevision, expectedRevision, ...operation } = conflict
  markSetupOperation(conflict, 'superseded')
  insertSetupOperation(deviceId, {
    ...operation,
    status: 'pending',
    code: null,
    deletedInCloud: 0,
    expectedRevision: currentRevision ?? expectedRevision,
  })
}
