import type { CloudSetupChange } from '../../../shared/cloudSetupChanges'
import { findWaitingOperation } from '../../store/cloud/setupOperations'
import { findSetupRevision, type SetupEntity } from '../../store/cloud/setupRevisions'
import { contentHash } from './contentHash'
import { readSetupRecord } from './readSetupRecord'

/** An account's history may be read again, and this desktop may know of a change before it is told. */
export function isNews(deviceId: string, entity: SetupEntity, revision: number): boolean {
  const known = findSetupRevision(entity)
  if (known && (revision < known.revision || (revision === known.revision && known.contentHash !== null)))
    return false
  const waiting = findWaitingOperation(deviceId, entity)
  return waiting?.status !== 'pending' || waiting.expectedRevision < revision
}

/**
 * Whether the record was changed here since the cloud last confirmed it. Then a person is asked which side to keep; of
 * a preference, the value that was chosen here is kept.
 */
export function findEdit(
  workspaceId: string,
  entity: SetupEntity,
  { data }: Pick<CloudSetupChange, 'data'>,
): 'asked' | 'kept' | undefined {
  const { entityType } = entity
  const known = findSetupRevision(entity)
  const own = readSetupRecord(workspaceId, entity)
  if (!known || known.deletedAt || !own) return undefined
  const ownHash = contentHash(entityType, own)
  if (ownHash === known.contentHash || ownHash === contentHash(entityType, data)) return undefined
  if (entityType === 'preference') return 'kept'
  return known.contentHash === null ? undefined : 'asked'
}
