import type { CloudSetupChange } from '../../../shared/cloud/cloudSetupChanges'
import { findWaitingOperation } from '../../store/cloud/setupOperations'
import { listMemberRecords } from '../../store/cloud/setupRecords'
import { findSetupRevision, type SetupEntity } from '../../store/cloud/setupRevisions'
import { contentHash } from './contentHash'
import { readSetupRecord } from './readSetupRecord'

/**
 * What a change of the account's means here: nothing new, a record to take over, one that stays as it is here and is
 * sent next, or one that a person has to decide about, since it was changed here as well.
 */
export type Verdict = 'old' | 'take' | 'keep' | 'ask'

export function judgeChange(
  deviceId: string,
  workspaceId: string | undefined,
  entity: SetupEntity,
  { revision, data }: Pick<CloudSetupChange, 'revision' | 'data'>,
): Verdict {
  const { entityType } = entity
  const known = findSetupRevision(entity)
  // What is known comes once more when the history is read again.
  if (known && (revision < known.revision || (revision === known.revision && known.contentHash !== null)))
    return 'old'
  const hash = contentHash(entityType, data)
  const waiting = findWaitingOperation(deviceId, entity)
  if (waiting?.status === 'pending') {
    const { expectedRevision } = waiting
    if (revision <= expectedRevision) return 'old'
    // What waits did arrive, and only the answer was lost. What was changed here since is still to be sent.
    const sent = waiting.contentHash ?? contentHash(entityType, null)
    if (revision === expectedRevision + 1 && hash === sent) return 'keep'
  }

  const own = workspaceId && readSetupRecord(workspaceId, entity)
  if (!known || known.deletedAt || !own) return 'take'
  const ownHash = contentHash(entityType, own)
  const isUnchanged = ownHash === known.contentHash || ownHash === hash
  if (isUnchanged && !(entityType === 'team' && !data && hasChangedMembers(entity))) return 'take'
  // Two computers have another space open every day, and nobody wants to be asked about it.
  if (entityType === 'preference') return 'keep'
  return known.contentHash === null ? 'take' : 'ask'
}

/** Whether people were added to a team here, or edited, since the cloud last heard of them. */
function hasChangedMembers({ cloudWorkspaceId, entityId: parentId }: SetupEntity): boolean {
  return listMemberRecords(parentId).some(({ id: entityId, data }) => {
    const known = findSetupRevision({ entityType: 'team_member', cloudWorkspaceId, entityId, parentId })
    if (!known || known.deletedAt) return true
    return known.contentHash !== null && known.contentHash !== contentHash('team_member', data)
  })
}
