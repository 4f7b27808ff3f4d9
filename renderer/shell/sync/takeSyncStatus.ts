import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId } from '../state/derive'
import { rereadConnections, rereadLists } from '../state/reload'
import { formatWorkspaceSyncStatus } from './syncMessages'

/** Shows a workspace's sync status while that workspace is shown. */
export function takeSyncStatus(store: AppStore, status: WorkspaceSyncStatus): void {
  if (status.workspaceId !== activeWorkspaceId(store.get())) return
  const { syncStatus: known, syncState, syncMessage } = store.get()
  // What "Sync" has said of the workspace follows its status. It would go on telling of a sync that has ended.
  const isFollowing = known && syncMessage === formatWorkspaceSyncStatus(known)
  store.set({ syncStatus: status, ...(isFollowing && { syncMessage: formatWorkspaceSyncStatus(status) }) })
  // Whatever the last sync failed for, there is nothing left that it should have brought.
  if (syncState === 'error' && freshSince(status) > freshSince(known))
    store.set({ syncState: 'idle', syncMessage: undefined })
  const hasNewPages = known && confluenceSyncedAt(status) > confluenceSyncedAt(known)
  // The connections are read again after new pages, too: they tell when each was synced.
  if (hasNewPages || String(status.lostConnectionIds ?? []) !== String(known?.lostConnectionIds ?? []))
    void rereadConnections(store)
  if (hasNewPages) void rereadLists(store, ['docs'])
}

/** A failure is not shown: the status comes again with the next push. */
export async function readSyncStatus(store: AppStore): Promise<void> {
  try {
    takeSyncStatus(store, await store.bridge.getSyncStatus())
  } catch {}
}

/** When a check last found that all of Jira is here. */
function freshSince(status: WorkspaceSyncStatus | undefined): string {
  const jira = status?.providers.find(({ providerId }) => providerId === 'jira')
  return (jira?.freshness === 'up_to_date' && jira.lastCheckedAt) || ''
}

/** Confluence reports no end of a sync, so its newer time is all that tells of new pages. */
function confluenceSyncedAt({ providers }: WorkspaceSyncStatus): string {
  const times = providers
    .filter(({ providerId }) => providerId === 'confluence')
    .map(({ lastSyncedAt }) => lastSyncedAt ?? '')
  return times.sort().at(-1) ?? ''
}
