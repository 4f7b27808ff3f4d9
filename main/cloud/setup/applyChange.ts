/*
 * Takes one pulled change into the local store, within the transaction in which pullAll also moves
 * the cursor. Workspace changes go their own way; other records need a synced workspace here and
 * are then judged against what this desktop has. The verdict decides whether the record is stored,
 * asked about or passed over, and the revision is written only once it has been dealt with.
 */
import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import { mayHaveLink, noteLinkInCloud } from '../../store/cloud/cloudLinks'
import { findBoundWorkspace, isSynced } from '../../store/cloud/cloudWorkspaces'
import { settleOperationsOfTeam, settleSetupOperations } from '../../store/cloud/setupOperations'
import { type SetupEntity, writeSetupRevision } from '../../store/cloud/setupRevisions'
import { storePreference } from '../../store/cloud/storePreference'
import { storeTeam } from '../../store/cloud/storeTeam'
import { storeTeamMember } from '../../store/cloud/storeTeamMember'
import { deleteIdentityLink } from '../../store/gitlab/identityLinks'
import { applyWorkspaceChange } from './applyWorkspaceChange'
import { contentHash } from './contentHash'
import { judgeChange } from './judgeChange'
import { queueQuestion } from './queueQuestion'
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
  // Leaves no revision behind. When such a workspace is taken in later, the history may have to be
  // read from the start to get these records.
  if (!workspace || !isSynced(workspace)) return

  const verdict = judgeChange(run.deviceId, workspace.id, entity, change)
  if (verdict === 'ask') queueQuestion(run.deviceId, workspace.id, entity, change)
  if (verdict === 'old' || verdict === 'ask') return
  // A record without a place returns before its revision is written and its waiting operations are
  // settled.
  if (verdict === 'take' && !storeRecord(workspace.id, entity, change)) return
  // Verdicts other than 'take' that get this far store nothing, but the revision still moves on.
  writeSetupRevision(entity, revision, contentHash(entityType, change.data), change.deleted)
  settleSetupOperations(entity)
  if (change.entityType === 'identity_link' && change.data)
    noteLinkInCloud(entity, { seq: change.seq, dataJson: JSON.stringify(change.data) }, verdict === 'take')
}

/** False when the record has no place here. */
function storeRecord(workspaceId: string, entity: SetupEntity, change: CloudSetupChange): boolean {
  // Nothing to store, yet true, so that the caller notes the revision.
  if (!change.deleted && !change.data) return true
  switch (change.entityType) {
    case 'team':
      if (change.deleted) settleOperationsOfTeam(entity)
      return storeTeam(workspaceId, change.entityId, change.data)
    case 'team_member': {
      const { parentId } = entity
      // A member that names no team is skipped but counts as dealt with.
      return !parentId || storeTeamMember(workspaceId, { ...entity, parentId }, change.data)
    }
    case 'identity_link':
      if (!mayHaveLink(workspaceId, change.entityId)) return false
      // A link that isn't deleted finds its place once the whole page is here.
      if (change.deleted) deleteIdentityLink(change.entityId)
      return true
    case 'preference':
      storePreference(workspaceId, change.entityId, change.data)
  }
  return true
}
