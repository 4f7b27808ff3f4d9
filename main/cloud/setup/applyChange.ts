import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import { findBoundWorkspace, isSynced } from '../../store/cloud/cloudWorkspaces'
import {
  noteCloudRevision,
  settleOperationsOfTeam,
  settleSetupOperations,
} from '../../store/cloud/setupOperations'
import { type SetupEntity, writeSetupRevision } from '../../store/cloud/setupRevisions'
import { storeIdentityLink } from '../../store/cloud/storeIdentityLink'
import { storePreference } from '../../store/cloud/storePreference'
import { storeTeam } from '../../store/cloud/storeTeam'
import { storeTeamMember } from '../../store/cloud/storeTeamMember'
import { applyWorkspaceChange } from './applyWorkspaceChange'
import { contentHash } from './contentHash'
import { judgeChange } from './judgeChange'
import type { SetupRun } from './SetupRun'

/** Takes over one change of the account's, unless the record was changed here as well. */
export function applyChange(run: SetupRun, change: CloudSetupChange): void {
  const { entityType, workspaceId: cloudWorkspaceId, entityId, parentId, revision } = change
  const entity = { entityType, cloudWorkspaceId, entityId, ...(parentId && { parentId }) }
  if (change.entityType === 'workspace') {
    applyWorkspaceChange(run, entity, change)
    return
  }
  const workspace = findBoundWorkspace(cloudWorkspaceId)
  if (!workspace || !isSynced(workspace)) return

  const verdict = judgeChange(run.deviceId, workspace.id, entity, change)
  if (verdict === 'ask') noteCloudRevision(entity, revision)
  if (verdict === 'old' || verdict === 'ask') return
  if (verdict === 'take' && !storeRecord(workspace.id, entity, change)) return
  writeSetupRevision(entity, revision, contentHash(entityType, change.data), change.deleted)
  settleSetupOperations(entity)
}

/** False when the record has no place here. */
function storeRecord(workspaceId: string, entity: SetupEntity, change: CloudSetupChange): boolean {
  if (!change.deleted && !change.data) return true
  switch (change.entityType) {
    case 'team':
      if (change.deleted) settleOperationsOfTeam(entity)
      return storeTeam(workspaceId, change.entityId, change.data)
    case 'team_member': {
      const { parentId } = entity
      return !parentId || storeTeamMember(workspaceId, { ...entity, parentId }, change.data)
    }
    case 'identity_link':
      return storeIdentityLink(workspaceId, entity, change.data)
    case 'preference':
      storePreference(workspaceId, change.entityId, change.data)
  }
  return true
}
