/*
 * Reports the sync status and the recent runs of the active workspace, both read from the store;
 * starting a sync refuses with a message.
 */
import { syncRequests } from '../../../shared/sync'
import { getActiveWorkspaceId } from '../../store/activeWorkspace'
import { listRecentSyncRuns } from '../../store/syncRuns'
import { getWorkspaceSyncStatus } from '../../store/workspaceSyncStatus'
import { type Handlers, notBuiltYet } from '../handler'

const { syncNow } = syncRequests

export const syncHandlers: Handlers<typeof syncRequests> = {
  syncStatusGet: () => getWorkspaceSyncStatus(getActiveWorkspaceId()),
  syncRunsList: ({ limit }) => listRecentSyncRuns(getActiveWorkspaceId(), limit),
  ...notBuiltYet({ syncNow }, 'sync'),
}
