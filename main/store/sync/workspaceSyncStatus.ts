import type {
  SyncFreshness,
  SyncFreshnessState,
  SyncProviderId,
  SyncRun,
  WorkspaceSyncStatus,
} from '../../../shared/sync/sync'
import { listSyncFreshnessForWorkspace } from './syncFreshness'
import { latestSyncEnd, listRecentSyncRuns } from './syncRuns'

/** How long a sync may go on without a word before it counts as stuck. */
const STALE_SYNCING_MS = 30 * 60_000

const RECENT_RUNS = 10

/** A sync that is known to be under way can't be stuck, however long it waits for its service. */
export function getWorkspaceSyncStatus(
  workspaceId: string,
  isUnderWay: (providerId: SyncProviderId) => boolean = () => false,
): WorkspaceSyncStatus {
  const providers = listSyncFreshnessForWorkspace(workspaceId).map(row =>
    isUnderWay(row.providerId) ? row : normalizeStaleSyncFreshness(row),
  )
  const recentRuns = listRecentSyncRuns(workspaceId, RECENT_RUNS)
  const now = new Date().toISOString()
  const syncTimes = [latestSyncEnd(workspaceId, now), ...providers.map(({ lastSyncedAt }) => lastSyncedAt)]
  return {
    workspaceId,
    freshness: aggregateWorkspaceFreshness(providers, recentRuns),
    providers,
    recentRuns,
    lastCheckedAt: maxIso(providers.map(provider => provider.lastCheckedAt)),
    // The end of a sync that the user asked for stands in its run alone. Times that are still to come were written
    // while the clock was ahead.
    lastSyncedAt: maxIso(syncTimes.filter(time => time && time <= now)),
    updatedAt: maxIso(providers.map(provider => provider.updatedAt)),
  }
}

function normalizeStaleSyncFreshness(record: SyncFreshness): SyncFreshness {
  if (record.freshness !== 'syncing' && record.freshness !== 'checking') return record
  const updatedAt = new Date(record.updatedAt)
  // A time that can't be read compares as false.
  if (!(Date.now() - updatedAt.getTime() > STALE_SYNCING_MS)) return record
  return {
    ...record,
    freshness: 'needs_attention',
    errorMessage: `Sync appears stuck. Last status update was ${updatedAt.toLocaleString()}. Try Sync now to restart this provider.`,
  }
}

/** The state that most needs to be seen speaks for the workspace. */
export function aggregateWorkspaceFreshness(
  providers: readonly SyncFreshness[],
  runs: readonly SyncRun[],
): SyncFreshnessState {
  const some = (state: SyncFreshnessState) => providers.some(({ freshness }) => freshness === state)
  if (some('needs_attention')) return 'needs_attention'
  if (some('syncing') || runs.some(({ status }) => status === 'running')) return 'syncing'
  if (some('changes_available')) return 'changes_available'
  if (some('checking')) return 'checking'
  const allFresh = providers.length > 0 && providers.every(({ freshness }) => freshness === 'up_to_date')
  return allFresh ? 'up_to_date' : 'unknown'
}

/** The latest of some times; those that are absent or empty don't count. */
export function maxIso(times: readonly (string | undefined)[]): string | undefined {
  return times
    .filter(time => time)
    .sort()
    .at(-1)
}
