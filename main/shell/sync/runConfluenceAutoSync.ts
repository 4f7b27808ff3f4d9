/*
 * Refreshes the Confluence docs in the background once findNews gives something to act on. The
 * refresh runs inside recordSync, which writes the beginning and end of the run and turns a failed
 * refresh into a recorded end instead of an exception.
 */
import { refreshConfluenceDocs } from '../../atlassian/confluence/refreshDocs'
import { SyncCancelled } from '../../http/errors'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { upsertSyncFreshness } from '../../store/sync/syncFreshness'
import { checkConfluenceFreshness } from './checkConfluenceFreshness'
import { findNews, type ProviderSyncOptions } from './findNews'
import { markFreshnessComplete, markFreshnessNeedsAttention, markProviderSyncing } from './freshnessMarks'
import { recordSync } from './recordSync'

let confluenceRunning = false

/** Skipped while another one runs, in whichever workspace. */
export async function runConfluenceAutoSync(
  workspaceId: string,
  { trigger, force }: ProviderSyncOptions,
): Promise<void> {
  if (confluenceRunning) return
  const news = await findNews(workspaceId, checkConfluenceFreshness, force)
  // Without news no run is begun, so the list of runs isn't filled with empty ones.
  if (!news) return
  confluenceRunning = true
  try {
    const { providerId, scopeType, scopeKey, pendingSummary } = news
    // The connection is looked up under 'jira'. If it is gone by the end, recordSync records the
    // run as cancelled and leaves the freshness alone.
    await recordSync({
      run: { workspaceId, providerId, scopeType, scopeKey, trigger, summary: pendingSummary },
      connectionId: findConnectionForActiveWorkspace('jira')?.id,
      async sync() {
        markProviderSyncing(news)
        return refreshConfluenceDocs()
      },
      // With 12 docs and 2 failed bodies, the run is 'partial' and its summary still counts 12
      // docs.
      outcomeOf: ({ docs, bodiesPrefetched, bodyPrefetchFailures }) => ({
        status: bodyPrefetchFailures ? 'partial' : 'success',
        summary: { docs: docs.length, bodiesPrefetched, bodyPrefetchFailures },
      }),
      unknownFailure: 'Unable to run background sync.',
      mark: end => {
        if ('result' in end) markFreshnessComplete(news)
        else if (end.error instanceof SyncCancelled) upsertSyncFreshness(news)
        else markFreshnessNeedsAttention(news, end.message)
      },
    })
  } finally {
    // Released even when recording throws, or later calls would return at once until the
    // application restarts.
    confluenceRunning = false
  }
}
