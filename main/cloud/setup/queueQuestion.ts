import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import {
  findWaitingOperation,
  insertSetupOperation,
  noteCloudRevision,
  settleOperationsOfTeam,
} from '../../store/cloud/setupOperations'
import { findSetupRevision, type SetupEntity } from '../../store/cloud/setupRevisions'
import { contentHash } from './contentHash'
import { readSetupRecord } from './readSetupRecord'

/**
 * For a record that was changed here and in the cloud. It is sent over the revision that was known until now, so that the
 * cloud refuses it and a person is asked.
 */
export function queueQuestion(
  deviceId: string,
  workspaceId: string,
  entity: SetupEntity,
  { revision, deleted }: CloudSetupChange,
): void {
  const data = readSetupRecord(workspaceId, entity)
  if (data && !findWaitingOperation(deviceId, entity))
    insertSetupOperation(deviceId, {
      ...entity,
      localWorkspaceId: workspaceId,
      action: 'upsert',
      expectedRevision: findSetupRevision(entity)?.revision ?? 0,
      dataJson: JSON.stringify(data),
      contentHash: contentHash(entity.entityType, data),
    })
  noteCloudRevision(entity, revision, deleted)
  // Where a team is deleted in the cloud, changes of its members wait until a person has decided about the team.
  if (entity.entityType === 'team' && deleted) settleOperationsOfTeam(entity)
}
