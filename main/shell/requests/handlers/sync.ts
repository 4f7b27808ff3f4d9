/*
 * Reports sync state and starts a sync of the active workspace on demand. The sync is awaited,
 * then the new status is broadcast and also returned to the asker.
 */
import type { syncRequests } from '../../../../shared/sync/sync'
import { thenEmbed } from '../../../assistant/semantic/scheduleEmbeddingDrain'
import { listRecentSyncRuns } from '../../../store/sync/syncRuns'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { broadcastSyncStatus } from '../../sync/broadcastSyncStatus'
import { readSyncStatus } from '../../sync/readSyncStatus'
import { runWorkspaceSync } from '../../sync/runWorkspaceSync'
import type { Handlers } from '../handler'

export const syncHandlers: Handlers<typeof syncRequests> = {
  syncStatusGet: () => readSyncStatus(getActiveWorkspaceId()),
  syncRunsList: ({ limit }) => listRecentSyncRuns(getActiveWorkspaceId(), limit),
  syncNow: thenEmbed(async ({ force }) => {
    // Read once, before the wait. Should the active workspace change during the sync, the
    // broadcast and the answer still concern the one that was synced.
    const workspaceId = getActiveWorkspaceId()
    await runWorkspaceSync({ workspaceId, force })
    broadcastSyncStatus(workspaceId)
    return readSyncStatus(workspaceId)
  }),
}
