import { randomUUID } from 'node:crypto'
import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import {
  findBoundWorkspace,
  findCloudWorkspace,
  markDeletedInCloud,
  storeCloudWorkspace,
} from '../../store/cloud/cloudWorkspaces'
import {
  ADOPTION_REQUIRED,
  findWaitingOperation,
  insertSetupOperation,
  noteCloudRevision,
  settleOperationsOfCloudWorkspace,
  settleSetupOperations,
  wasAdoptionAsked,
} from '../../store/cloud/setupOperations'
import {
  dropSetupRevisions,
  findSetupRevision,
  type SetupEntity,
  writeSetupRevision,
} from '../../store/cloud/setupRevisions'
import { getDb } from '../../store/database'
import { deleteWorkspaceFromDb } from '../../store/workspaces/deleteWorkspaceFromDb'
import { contentHash } from './contentHash'
import { judgeChange } from './judgeChange'
import type { SetupRun } from './SetupRun'

type WorkspaceChange = Extract<CloudSetupChange, { entityType: 'workspace' }>

export function applyWorkspaceChange(run: SetupRun, entity: SetupEntity, change: WorkspaceChange): void {
  const { data, revision, deleted } = change
  const bound = findBoundWorkspace(entity.cloudWorkspaceId)
  const verdict = judgeChange(run.deviceId, bound?.id, entity, change)
  // A workspace that was matched has the cloud's latest name already.
  if (verdict === 'old' || (bound && revision < bound.cloudRevision)) return
  if (deleted) deleteCloudSide(run, entity, revision)
  else if (verdict === 'ask') {
    noteCloudRevision(entity, revision)
    return
  } else if (verdict === 'take' && data) {
    const id = bound?.id ?? takeIn(run, entity, revision)
    if (!id) return
    storeCloudWorkspace(id, entity.cloudWorkspaceId, revision, data)
  }
  settleSetupOperations(entity)
  writeSetupRevision(entity, revision, contentHash('workspace', data), deleted)
}

/** What people have here stays here; only what came down in this very run goes again. */
function deleteCloudSide(run: SetupRun, { cloudWorkspaceId }: SetupEntity, revision: number): void {
  const bound = findBoundWorkspace(cloudWorkspaceId)
  if (bound && run.arrived.has(bound.id)) deleteWorkspaceFromDb(getDb(), bound.id)
  else if (bound) markDeletedInCloud(bound.id, revision)
  settleOperationsOfCloudWorkspace(cloudWorkspaceId)
}

/** The id that a cloud workspace gets on this computer, or nothing when it doesn't come here. */
function takeIn(run: SetupRun, entity: SetupEntity, revision: number): string | undefined {
  const { cloudWorkspaceId, entityId } = entity
  const known = findSetupRevision(entity)
  // The workspace was deleted on this computer, or is just being matched.
  if ((known && !known.deletedAt) || findWaitingOperation(run.deviceId, entity)) return undefined
  const namesake = findCloudWorkspace(entityId)
  const isFree = namesake && (!namesake.cloudWorkspaceId || namesake.isDeletedInCloud)
  // Nobody is asked again who has said that these are two workspaces.
  if (isFree && !wasAdoptionAsked(run.deviceId, cloudWorkspaceId, entityId)) {
    insertSetupOperation(run.deviceId, {
      entityType: 'workspace',
      entityId,
      cloudWorkspaceId,
      action: 'upsert',
      expectedRevision: 0,
      status: 'conflict',
      code: ADOPTION_REQUIRED,
      currentRevision: revision,
    })
    return undefined
  }
  dropSetupRevisions(cloudWorkspaceId)
  if (revision > 1 && (known || !run.fromStart)) run.missedChanges = true
  const id = namesake ? randomUUID() : entityId
  run.arrived.add(id)
  return id
}
