import type { ConnectionSummary } from '../../../shared/connections/connections'
import { providers } from '../../../shared/connections/providers'
import type { SyncFreshness } from '../../../shared/sync/sync'
import { SyncCancelled } from '../../http/errors'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { deleteSyncFreshnessForProvider, listSyncFreshnessForWorkspace } from '../../store/sync/syncFreshness'
import type { ProviderSync } from '../../sync/ProviderSync'
import { markProviderNeedsAttention, storeOnlyRow } from './freshnessMarks'

/** The connection that one of a workspace's providers is synced through. */
export function findSyncedConnection(
  workspaceId: string,
  providerId: ProviderSync['providerId'],
): ConnectionSummary | undefined {
  const through = providers.find(({ syncs }) => syncs?.includes(providerId))
  const connection = through && findConnectionByWorkspaceAndProviderFromDb(workspaceId, through.id)
  return connection?.status === 'connected' ? connection : undefined
}

export function whatIsMissing(provider: ProviderSync, workspaceId: string): string | undefined {
  const connection = findSyncedConnection(workspaceId, provider.providerId)
  return connection && provider.whatIsMissing?.(connection)
}

/**
 * Finds out whether there is anything to sync, and keeps the answer as the provider's freshness; a failure is kept as
 * a warning. Nothing when the check was cancelled or the connection has gone: that took its freshness along.
 */
export async function checkProvider(
  { providerId, check }: ProviderSync,
  workspaceId: string,
): Promise<SyncFreshness | undefined> {
  const connection = findSyncedConnection(workspaceId, providerId)
  if (!connection) return undefined
  const whole = { workspaceId, providerId, scopeType: 'provider', scopeKey: providerId } as const
  const lastCheckedAt = new Date().toISOString()
  let row: SyncFreshness | undefined
  try {
    const found = await check(connection)
    storeWhileConnected(connection.id, () => {
      if (found) row = storeOnlyRow({ ...whole, lastCheckedAt, ...found })
      else deleteSyncFreshnessForProvider(workspaceId, providerId)
    })
  } catch (error) {
    if (error instanceof SyncCancelled) return undefined
    const message = error instanceof Error ? error.message : 'Unable to check sync freshness.'
    storeWhileConnected(connection.id, () => {
      const known = listSyncFreshnessForWorkspace(workspaceId).find(last => last.providerId === providerId)
      row = markProviderNeedsAttention({ ...whole, lastSyncedAt: known?.lastSyncedAt }, message)
    })
  }
  return row
}

/** Whether a sync has anything to do, going by what a check found. */
export function shouldRunProviderSync({ freshness, pendingSummary }: SyncFreshness, force = false): boolean {
  if (force) return freshness !== 'needs_attention'
  if (freshness !== 'unknown') return freshness === 'changes_available'
  return pendingSummary.selectedProjects !== 0 && pendingSummary.spaces !== 0
}
