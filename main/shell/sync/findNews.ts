import type { SyncFreshness, SyncTrigger } from '../../../shared/sync'
import { broadcastSyncStatus } from './broadcastSyncStatus'
import { shouldRunProviderSync } from './shouldRunProviderSync'
import { isShown } from './shownWorkspace'

export interface ProviderSyncOptions {
  trigger: SyncTrigger
  /** Syncs without news, too. */
  force?: boolean
}

/** What a sync has to fetch. Nothing where none is called for, or the user has switched to another workspace. */
export async function findNews(
  workspaceId: string,
  check: (workspaceId: string) => Promise<SyncFreshness | undefined>,
  force?: boolean,
): Promise<SyncFreshness | undefined> {
  const found = await check(workspaceId)
  if (!found || !isShown(workspaceId)) return undefined
  if (shouldRunProviderSync(found, force)) return found
  // The page shows when the next check is due.
  broadcastSyncStatus(workspaceId)
  return undefined
}
