/*
 * Fits Confluence into the provider sync: a check tells whether there is news, and a run refreshes
 * the docs, reports progress through Jira's event and sums up the result. The count of listed docs
 * is shared between the progress callback and the closing report.
 */
import type { ConfluenceRefreshResult } from '../../../shared/confluence/confluence'
import { jiraEvents } from '../../../shared/jira/jira'
import type { ProviderSync } from '../../sync/ProviderSync'
import { checkConfluenceFreshness } from './checkConfluenceFreshness'
import { listingText, refreshConfluenceDocs } from './refreshDocs'

export const confluenceProviderSync: ProviderSync = {
  providerId: 'confluence',
  check: checkConfluenceFreshness,
  async run(_cancellation, tell) {
    let listed = 0
    const report = (doing: 'Reading' | 'Read') => {
      const message = listingText(doing, listed)
      tell(jiraEvents.jiraSyncProgress, { phase: 'confluence', message, pagesSynced: 0, ticketsSynced: 0 })
    }
    try {
      const refreshed = await refreshConfluenceDocs({}, count => {
        listed = count
        report('Reading')
      })
      return confluenceOutcome(refreshed)
    } finally {
      // Without this, the page would go on showing that pages are read, however the reading has ended.
      if (listed > 0) report('Read')
    }
  },
}

export function confluenceOutcome({ docs, bodiesPrefetched, bodyPrefetchFailures }: ConfluenceRefreshResult) {
  // One text that couldn't be fetched is enough for 'partial', while the docs still count: 50 docs
  // with 1 failure give docs 50 and 'partial'.
  return {
    status: bodyPrefetchFailures ? 'partial' : 'success',
    summary: { docs: docs.length, bodiesPrefetched, bodyPrefetchFailures },
  } as const
}
