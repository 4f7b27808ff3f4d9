import type { SyncFreshness, SyncTrigger } from '../../../shared/sync/sync'
import { upsertSyncFreshness } from '../../store/sync/syncFreshness'
import { lastSyncEnd, lastSyncStatus } from '../../store/sync/syncRuns'
import { isRecent } from '../../sync/isRecent'
import type { ProviderSync } from '../../sync/ProviderSync'
import { cancellable, syncSlots } from '../../sync/syncRegistry'
import { isShown, progressOf } from '../workspaces/shownWorkspace'
import { broadcastSyncStatus } from './broadcastSyncStatus'
import { checkProvider, findSyncedConnection, shouldRunProviderSync } from './checkProvider'
import { markProviderFresh, markProviderNeedsAttention, markProviderSyncing } from './freshnessMarks'
import { recordSync } from './recordSync'

export interface ProviderSyncOptions {
  trigger: SyncTrigger
  /** Syncs without news, too. */
  force?: boolean
}

const underWay = new Set<string>()

/** When somebody last stopped each sync in this process, by the id of its freshness. That counts as its end. */
const stoppedAt = new Map<string, string>()

/** Syncs the provider when a check finds news. Skipped while the workspace already has it checked or synced. */
export async function runProviderSync(
  provider: ProviderSync,
  workspaceId: string,
  options: ProviderSyncOptions,
): Promise<void> {
  const { providerId } = provider
  const key = `${workspaceId}:${providerId}`
  if (underWay.has(key) || syncSlots[providerId].isTaken(workspaceId)) return
  underWay.add(key)
  try {
    await cancellable(workspaceId, () => syncNews(provider, workspaceId, options))
  } finally {
    underWay.delete(key)
  }
}

/**
 * Whether the last sync left something out, which a check for news doesn't find. Some of that never comes, such as a
 * list that the account may not read, so after a partial sync only the user has it tried again.
 */
function isUnfinished(found: SyncFreshness, trigger: SyncTrigger): boolean {
  const last = lastSyncStatus(found)
  return last === 'failed' || (last === 'partial' && trigger === 'manual')
}

/**
 * Whether a service is due without news, where a check can't tell of all that is new. A person who asks doesn't wait
 * for the end of its rest.
 */
function hasRestedEnough(
  { longestRestMs }: ProviderSync,
  found: SyncFreshness,
  trigger: SyncTrigger,
): boolean {
  if (longestRestMs === undefined) return false
  const ends = [lastSyncEnd(found), stoppedAt.get(found.id)]
  return trigger === 'manual' || !ends.some(end => isRecent(end, longestRestMs))
}

function isDueWithoutNews(provider: ProviderSync, found: SyncFreshness, trigger: SyncTrigger): boolean {
  if (found.freshness !== 'up_to_date') return false
  return isUnfinished(found, trigger) || hasRestedEnough(provider, found, trigger)
}

async function syncNews(
  provider: ProviderSync,
  workspaceId: string,
  { trigger, force }: ProviderSyncOptions,
): Promise<void> {
  const { providerId, run } = provider
  const slots = syncSlots[providerId]
  const news = await checkProvider(provider, workspaceId)
  // Meanwhile the user may have switched to another workspace, or begun a sync of their own.
  if (!news || !isShown(workspaceId) || slots.isTaken(workspaceId)) return
  if (!shouldRunProviderSync(news, force) && !isDueWithoutNews(provider, news, trigger)) {
    // The page shows when the next check is due.
    broadcastSyncStatus(workspaceId)
    return
  }
  const { scopeType, scopeKey, pendingSummary } = news
  const connectionId = findSyncedConnection(workspaceId, providerId)?.id
  await slots.during(workspaceId, cancellation =>
    recordSync({
      run: { workspaceId, connectionId, providerId, scopeType, scopeKey, trigger, summary: pendingSummary },
      connectionId,
      async sync() {
        markProviderSyncing(news)
        return run(cancellation, progressOf(workspaceId))
      },
      outcomeOf: outcome => outcome,
      unknownFailure: 'Unable to run background sync.',
      mark(status, end) {
        if (status === 'cancelled') {
          // What the sync was to fetch is still to be had.
          upsertSyncFreshness(news)
          // A sync also ends when the user switches to another workspace, and is then due again on their return.
          if (isShown(workspaceId)) stoppedAt.set(news.id, new Date().toISOString())
        } else if ('result' in end) markProviderFresh(news, end.result.lastSyncedAt)
        else markProviderNeedsAttention(news, end.message)
      },
    }),
  )
}
