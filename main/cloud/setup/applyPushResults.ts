import type { z } from 'zod'
import type {
  appliedResult,
  cloudSetupPushResponseSchema,
  conflictResult,
} from '../../../shared/cloud/cloudSetupChanges'
import { noteLinkInCloud } from '../../store/cloud/cloudLinks'
import {
  bindWorkspace,
  findBoundWorkspace,
  findCloudWorkspace,
  setCloudRevision,
} from '../../store/cloud/cloudWorkspaces'
import {
  confirmSetupOperation,
  markSetupOperation,
  type SetupOperation,
} from '../../store/cloud/setupOperations'
import { dropSetupRevisions, type SetupEntity, writeSetupRevision } from '../../store/cloud/setupRevisions'
import { FIRST_CURSOR, writeSetupState } from '../../store/cloud/setupState'

type PushResults = z.output<typeof cloudSetupPushResponseSchema>['results']

/** Takes over what the cloud made of the operations. One without a result goes again with the next push. */
export function applyPushResults(
  deviceId: string,
  operations: readonly SetupOperation[],
  results: PushResults,
  namesInCloud: ReadonlyMap<string, string>,
): void {
  for (const result of results) {
    const operation = operations.find(({ operationId }) => operationId === result.operationId)
    if (!operation) continue
    if (result.status === 'conflict') takeRefusal(operation, result.conflict)
    else {
      takeConfirmation(deviceId, operation, result, namesInCloud)
      confirmSetupOperation(operation, result)
    }
  }
}

function takeRefusal(
  operation: SetupOperation,
  { code, currentRevision: told }: z.output<typeof conflictResult>['conflict'],
): void {
  // The answer may be to an earlier attempt, and the record changed since.
  const currentRevision = laterRevision(told, operation.currentRevision)
  const { entityType, cloudWorkspaceId, expectedRevision, contentHash } = operation
  if (entityType !== 'preference' || !cloudWorkspaceId) {
    markSetupOperation(operation, 'conflict', { code, currentRevision })
    return
  }
  // People are asked about everything that clashes, except for preferences.
  markSetupOperation(operation, 'superseded')
  if (currentRevision === null) return
  const entity = entityOf(operation, cloudWorkspaceId)
  // A preference that was never seen here becomes what the cloud has, which the next pull tells.
  if (expectedRevision === 0) writeSetupRevision(entity, currentRevision - 1, contentHash)
  else writeSetupRevision(entity, currentRevision, null)
}

function takeConfirmation(
  deviceId: string,
  operation: SetupOperation,
  { workspaceId: cloudWorkspaceId, revision, seq }: z.output<typeof appliedResult>,
  namesInCloud: ReadonlyMap<string, string>,
): void {
  const { localWorkspaceId, entityType, contentHash, action, currentRevision, dataJson } = operation
  const entity = entityOf(operation, cloudWorkspaceId)
  if (isAdoption(operation)) {
    // A workspace that was created may have been renamed since it was first sent: the new name is sent next.
    const name = contentHash ? undefined : namesInCloud.get(cloudWorkspaceId)
    const isAdopted = adopt(deviceId, {
      localWorkspaceId: localWorkspaceId!,
      cloudWorkspaceId,
      revision,
      name,
    })
    if (isAdopted && contentHash) writeSetupRevision(entity, revision, contentHash)
    return
  }
  if (entityType === 'workspace' && findBoundWorkspace(cloudWorkspaceId)?.id === localWorkspaceId)
    setCloudRevision(localWorkspaceId!, revision)
  writeSetupRevision(entity, revision, contentHash, action === 'delete')
  if (entityType === 'identity_link' && dataJson) noteLinkInCloud(entity, { seq, dataJson })
  // The record had arrived with an earlier attempt, and others changed it since. Their change was passed over when it
  // came down, so everything is read again.
  if (currentRevision !== null && currentRevision > revision)
    writeSetupState(deviceId, 'syncing', { cursor: FIRST_CURSOR })
}

/** The later of two revisions, each of which may be unknown. */
function laterRevision(one: number | null, other: number | null): number | null {
  if (one === null || other === null) return one ?? other
  return Math.max(one, other)
}

interface Adoption {
  localWorkspaceId: string
  cloudWorkspaceId: string
  revision: number
  /** What the workspace is called in the cloud, where that is to be its name here. */
  name?: string
}

/**
 * Binds a workspace to one of the cloud, whose records come down from the beginning and count as never seen. False when
 * either is gone or taken.
 */
function adopt(deviceId: string, { localWorkspaceId, cloudWorkspaceId, revision, name }: Adoption): boolean {
  const holder = findBoundWorkspace(cloudWorkspaceId)
  if (!findCloudWorkspace(localWorkspaceId) || (holder && holder.id !== localWorkspaceId)) return false
  if (!holder) {
    dropSetupRevisions(cloudWorkspaceId)
    writeSetupState(deviceId, 'syncing', { cursor: FIRST_CURSOR })
  }
  bindWorkspace(localWorkspaceId, cloudWorkspaceId, revision, name)
  return true
}

export function isAdoption({ entityType, dataJson }: SetupOperation): boolean {
  return entityType === 'workspace' && dataJson !== null && 'adoption' in JSON.parse(dataJson)
}

function entityOf({ entityType, entityId, parentId }: SetupOperation, cloudWorkspaceId: string): SetupEntity {
  return { entityType, entityId, cloudWorkspaceId, ...(parentId && { parentId }) }
}
