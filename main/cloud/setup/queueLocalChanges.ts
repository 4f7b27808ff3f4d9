/*
 * Turns local differences into stored operations, and counts them without queueing for the status.
 * Both ways leave out the workspaces of another account and rely on findLocalChanges, which passes
 * over records that already wait.
 */
import { listSyncedWorkspaces } from '../../store/cloud/cloudWorkspaces'
import { resolveSetupReferences } from '../../store/cloud/resolveReferences'
import {
  insertSetupOperation,
  listSetupOperations,
  settleOperationsOfTeam,
} from '../../store/cloud/setupOperations'
import { listTeamRecords } from '../../store/cloud/setupRecords'
import { inTransaction } from '../../store/database'
import { findLocalChanges, type SyncedWorkspace } from './findLocalChanges'

/** Queues what was changed here, except in workspaces of another account. */
export function queueLocalChanges(deviceId: string, elsewhere: readonly SyncedWorkspace[]): void {
  // The transaction is per workspace, so a failure in one undoes its own queueing but not that of
  // the workspaces before it.
  for (const workspace of listWorkspacesExcept(elsewhere))
    inTransaction(() => {
      const { id: localWorkspaceId, cloudWorkspaceId } = workspace
      resolveSetupReferences(localWorkspaceId)
      // This has to come before the search, because findLocalChanges looks at waiting operations
      // to decide what it leaves out.
      for (const { id, data } of listTeamRecords(localWorkspaceId))
        if (!data) settleOperationsOfTeam({ entityType: 'team', cloudWorkspaceId, entityId: id })
      for (const change of findLocalChanges(deviceId, workspace))
        insertSetupOperation(deviceId, { ...change, localWorkspaceId })
    })
}

/** How much a sync would send now. A record that is queued counts once: it goes as it was then. */
export function countChangesToSend(deviceId: string, elsewhere: readonly SyncedWorkspace[]): number {
  // With three pending operations, one of them elsewhere, and two changes found, the count is 4.
  const queued = listSetupOperations(deviceId, 'pending').filter(
    ({ cloudWorkspaceId }) => !elsewhere.some(workspace => workspace.cloudWorkspaceId === cloudWorkspaceId),
  )
  const found = listWorkspacesExcept(elsewhere).flatMap(workspace => findLocalChanges(deviceId, workspace))
  return queued.length + found.length
}

function listWorkspacesExcept(elsewhere: readonly SyncedWorkspace[]): SyncedWorkspace[] {
  const ids = new Set(elsewhere.map(({ id }) => id))
  return listSyncedWorkspaces().filter(({ id }) => !ids.has(id))
}
