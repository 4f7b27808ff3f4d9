import type { SyncFreshness, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import type { ShownConnection } from '../../model/ShownConnection'

interface ProviderStanding extends Pick<SyncFreshness, 'id' | 'freshness' | 'errorMessage'> {
  providerId: string
}

/**
 * How up to date each provider is. One whose sync failed needs attention, also if a later check has found no news, and
 * if no check has been made yet.
 */
export function listProviders(
  { providers }: WorkspaceSyncStatus,
  connections: readonly ShownConnection[],
): ProviderStanding[] {
  const failing = connections.filter(({ syncFails }) => syncFails)
  const checked = providers.map((provider): ProviderStanding => {
    const { providerId, freshness } = provider
    const failure = failing.find(each => each.providerId === providerId)
    const isBusy = freshness === 'syncing' || freshness === 'checking'
    if (!failure || isBusy || freshness === 'needs_attention') return provider
    return { ...provider, freshness: 'needs_attention', errorMessage: failure.syncFailure }
  })
  const unchecked = failing
    .filter(({ providerId }) => !providers.some(each => each.providerId === providerId))
    .map(({ id, providerId, syncFailure }): ProviderStanding => {
      return { id, providerId, freshness: 'needs_attention', errorMessage: syncFailure }
    })
  return [...checked, ...unchecked]
}
