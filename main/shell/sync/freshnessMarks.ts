import type { SyncFreshness, SyncProviderId } from '../../../shared/sync'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { deleteSyncFreshnessForProvider, upsertSyncFreshness } from '../../store/sync/syncFreshness'

type Found = Parameters<typeof upsertSyncFreshness>[0]

/** What a check found. Nothing once its connection has gone: that took its freshness along. */
export function storeProbe(connectionId: string, found: Found): SyncFreshness | undefined {
  let row: SyncFreshness | undefined
  storeWhileConnected(connectionId, () => {
    row = found.freshness === 'needs_attention' ? upsertSyncFreshness(found) : storeOnlyRow(found)
  })
  return row
}

export function markProviderSyncing(row: SyncFreshness): void {
  upsertSyncFreshness({ ...row, freshness: 'syncing', errorMessage: undefined, updatedAt: undefined })
}

export function markProviderFresh(
  workspaceId: string,
  providerId: SyncProviderId,
  lastSyncedAt?: string,
): void {
  const now = new Date().toISOString()
  storeOnlyRow({
    ...wholeProvider(workspaceId, providerId),
    freshness: 'up_to_date',
    lastCheckedAt: now,
    lastSyncedAt: lastSyncedAt ?? now,
  })
}

export function markProviderNeedsAttention(
  workspaceId: string,
  providerId: SyncProviderId,
  errorMessage: string,
): void {
  upsertSyncFreshness({
    ...wholeProvider(workspaceId, providerId),
    freshness: 'needs_attention',
    lastCheckedAt: new Date().toISOString(),
    errorMessage,
  })
}

export function markFreshnessComplete({ workspaceId, providerId, scopeType, scopeKey }: SyncFreshness): void {
  const now = new Date().toISOString()
  const scope = { workspaceId, providerId, scopeType, scopeKey }
  storeOnlyRow({ ...scope, freshness: 'up_to_date', lastCheckedAt: now, lastSyncedAt: now })
}

export function markFreshnessNeedsAttention(row: SyncFreshness, errorMessage: string): void {
  const lastCheckedAt = new Date().toISOString()
  upsertSyncFreshness({
    ...row,
    freshness: 'needs_attention',
    lastCheckedAt,
    errorMessage,
    updatedAt: undefined,
  })
}

/** A warning about another scope of the provider, such as a space chosen earlier, would stay for good. */
function storeOnlyRow(found: Found): SyncFreshness {
  const row = upsertSyncFreshness(found)
  deleteSyncFreshnessForProvider(row.workspaceId, row.providerId, row.id)
  return row
}

export function wholeProvider(workspaceId: string, providerId: SyncProviderId) {
  return { workspaceId, providerId, scopeType: 'provider', scopeKey: providerId } as const
}
