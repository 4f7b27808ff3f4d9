import type { SyncFreshness, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import type { ShownConnection } from '../../model/ShownConnection'

/** How each provider stands. A check may find no news after a sync that failed, which still needs attention. */
export function listProviders(
  { providers }: WorkspaceSyncStatus,
  connections: readonly ShownConnection[],
): SyncFreshness[] {
  return providers.map(provider => {
    const { providerId, freshness } = provider
    const failing = connections.find(each => each.providerId === providerId && each.syncFails)
    const isBusy = freshness === 'syncing' || freshness === 'checking'
    if (!failing || isBusy || freshness === 'needs_attention') return provider
    return { ...provider, freshness: 'needs_attention', errorMessage: failing.syncFailure }
  })
}
