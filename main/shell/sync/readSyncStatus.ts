/*
 * Puts together the sync status of one workspace: the stored status is read first, then adjusted
 * by what the providers themselves tell, namely when each is checked next and which still lack
 * something. It keeps no state, so each call works everything out again.
 */
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { listConnectionsFromDb } from '../../store/connections/connections'
import { findLastRiskPass } from '../../store/insights/riskFlags'
import { getWorkspaceSyncStatus } from '../../store/sync/workspaceSyncStatus'
import { syncSlots } from '../../sync/syncRegistry'
import { hasLostAccess } from '../connections/hasLostAccess'
import { nextCheckAt } from './autoSyncSchedule'
import { findSyncedConnection, whatIsMissing } from './checkProvider'
import { providerSyncs } from './providerSyncs'

/** What the page is told of a workspace's syncs. */
export function readSyncStatus(workspaceId: string): WorkspaceSyncStatus {
  // 'all' is answered with false before the lookup, as syncSlots is asked about single providers
  // only.
  const status = getWorkspaceSyncStatus(
    workspaceId,
    providerId => providerId !== 'all' && syncSlots[providerId].isTaken(workspaceId),
  )
  // A provider without a synced connection, or one that is resting, maps to undefined, so neither
  // its row nor the overall time promises a check.
  const nextChecks = new Map(
    providerSyncs.map(({ providerId, isResting }) => {
      const connection = findSyncedConnection(workspaceId, providerId)
      const isChecked = connection && !isResting?.(connection)
      return [providerId as string, isChecked ? nextCheckAt(workspaceId, providerId) : undefined]
    }),
  )
  const behind = new Set<string>(
    providerSyncs.flatMap(each => (whatIsMissing(each, workspaceId) ? each.providerId : [])),
  )
  // Missing data overrides these two states only. Another one, such as 'needs_attention', stays
  // visible.
  const isSettled = status.freshness === 'up_to_date' || status.freshness === 'unknown'
  // Later spreads win over the stored values, and a false condition spreads nothing. The overall
  // nextCheckAt is undefined when no provider awaits a check.
  return {
    ...status,
    ...(behind.size > 0 && isSettled && { freshness: 'changes_available' }),
    providers: status.providers.map(row => ({
      ...row,
      // After a sync that went well there may be more to come, since a large site takes several.
      ...(behind.has(row.providerId) && row.freshness === 'up_to_date' && { freshness: 'changes_available' }),
      nextCheckAt: nextChecks.get(row.providerId),
    })),
    lostConnectionIds: listConnectionsFromDb(workspaceId)
      .filter(hasLostAccess)
      .map(({ id }) => id),
    radarPassAt: findLastRiskPass(workspaceId),
    nextCheckAt: [...nextChecks.values()].filter(time => time !== undefined).sort()[0],
  }
}
