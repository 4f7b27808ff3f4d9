import type { WorkspaceSyncStatus } from '../../../shared/sync'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId } from '../state/derive'
import { rereadConnections, rereadLists } from '../state/reload'

/** Shows a workspace's sync status while that workspace is shown. */
export function takeSyncStatus(store: AppStore, status: WorkspaceSyncStatus): void {
  if (status.workspaceId !== activeWorkspaceId(store.get())) return
  const { syncStatus: known } = store.get()
  store.set({ syncStatus: status })
  if (String(status.lostConnectionIds ?? []) !== String(known?.lostConnectionIds ?? []))
    void rereadConnections(store)
  if (known && confluenceSyncedAt(status) > confluenceSyncedAt(known)) void rereadLists(store, ['docs'])
}

/** A failure is not shown: the status comes again with the next push. */
export async function readSyncStatus(store: AppStore): Promise<void> {
  try {
    takeSyncStatus(store, await store.bridge.getSyncStatus())
  } catch {}
}

/** Confluence reports no progress, so its newer time is all that tells of new pages. */
function confluenceSyncedAt({ providers }: WorkspaceSyncStatus): string {
  const times = providers
    .filter(({ providerId }) => providerId === 'confluence')
    .map(({ lastSyncedAt }) => lastSyncedAt ?? '')
  return times.sort().at(-1) ?? ''
}
