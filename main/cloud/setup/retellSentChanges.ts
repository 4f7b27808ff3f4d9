import { type CloudSetupChange, cloudSetupChangeSchema } from '../../../shared/cloud/cloudSetupChanges'
import { listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { listForgottenOperations, type SetupOperation } from '../../store/cloud/setupOperations'
import { inTransaction } from '../../store/database'
import { applyChange } from './applyChange'
import type { SetupRun } from './SetupRun'

/**
 * The cloud may not tell a desktop what the desktop sent itself. A workspace that was deleted here and is matched again
 * gets that back from the operations by which it was sent. Others may have changed the people of a team that only comes
 * back now, so the history is read again after that.
 */
export function retellSentChanges(run: SetupRun): void {
  inTransaction(() => {
    for (const { cloudWorkspaceId } of listSyncedWorkspaces()) {
      const listForgotten = () => listForgottenOperations(run.deviceId, cloudWorkspaceId)
      const forgotten = listForgotten()
      for (const operation of forgotten) {
        const change = asChange(operation, cloudWorkspaceId)
        if (change) applyChange(run, change)
      }
      // What has no place here stays forgotten.
      if (forgotten.length && listForgotten().length < forgotten.length) run.missedChanges = true
    }
  })
}

/** An operation as the cloud would tell of it, or nothing where an earlier version wrote it in another form. */
function asChange(operation: SetupOperation, workspaceId: string): CloudSetupChange | undefined {
  const { entityType, entityId, parentId, action, expectedRevision, currentRevision, seq, dataJson } =
    operation
  return cloudSetupChangeSchema.safeParse({
    seq: seq ?? '0',
    entityType,
    workspaceId,
    entityId,
    ...(parentId && { parentId }),
    revision: currentRevision ?? expectedRevision + 1,
    deleted: action === 'delete',
    changedFields: [],
    data: dataJson && JSON.parse(dataJson),
  }).data
}
