import { type CloudSetupChange, cloudSetupChangeSchema } from '../../../shared/cloud/cloudSetupChanges'
import { listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { listForgottenOperations, type SetupOperation } from '../../store/cloud/setupOperations'
import { inTransaction } from '../../store/database'
import { applyChange } from './applyChange'
import type { SetupRun } from './SetupRun'

/**
 * The cloud may not tell a desktop what that sent itself. A workspace that was deleted here and is matched again gets it
 * back from what was sent then. Others may have changed what stands in a team that only comes back now, so the history
 * is read again after that.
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

/** As the cloud would tell it. Nothing for one that an earlier version wrote in another form. */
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
