import type { SyncFreshness } from '../../../shared/sync/sync'
import { deleteSyncFreshnessForProvider, upsertSyncFreshness } from '../../store/sync/syncFreshness'

type Found = Parameters<typeof upsertSyncFreshness>[0]

/**
 * Stores what was found in place of all that is known of the provider: a warning about a space that was chosen earlier
 * would stay for good.
 */
export function storeOnlyRow(found: Found): SyncFreshness {
  const row = upsertSyncFreshness(found)
  deleteSyncFreshnessForProvider(row.workspaceId, row.providerId, row.id)
  return row
}

export function markProviderSyncing(row: SyncFreshness): void {
  upsertSyncFreshness({ ...row, freshness: 'syncing', errorMessage: undefined, updatedAt: undefined })
}

export function markProviderFresh(
  { workspaceId, providerId, scopeType, scopeKey }: Found,
  lastSyncedAt?: string,
): void {
  const now = new Date().toISOString()
  const scope = { workspaceId, providerId, scopeType, scopeKey }
  storeOnlyRow({ ...scope, freshness: 'up_to_date', lastCheckedAt: now, lastSyncedAt: lastSyncedAt ?? now })
}

/** Keeps `lastSyncedAt`, which stays true after a failure. */
export function markProviderNeedsAttention(
  row: Omit<Found, 'freshness'>,
  errorMessage: string,
): SyncFreshness {
  const lastCheckedAt = new Date().toISOString()
  return upsertSyncFreshness({
    ...row,
    freshness: 'needs_attention',
    lastCheckedAt,
    errorMessage,
    updatedAt: undefined,
  })
}
