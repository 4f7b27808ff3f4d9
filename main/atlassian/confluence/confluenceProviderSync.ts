import type { ConfluenceRefreshResult } from '../../../shared/confluence/confluence'
import type { ProviderSync } from '../../sync/ProviderSync'
import { checkConfluenceFreshness } from './checkConfluenceFreshness'
import { refreshConfluenceDocs } from './refreshDocs'

export const confluenceProviderSync: ProviderSync = {
  providerId: 'confluence',
  check: checkConfluenceFreshness,
  run: async () => confluenceOutcome(await refreshConfluenceDocs()),
}

export function confluenceOutcome({ docs, bodiesPrefetched, bodyPrefetchFailures }: ConfluenceRefreshResult) {
  return {
    status: bodyPrefetchFailures ? 'partial' : 'success',
    summary: { docs: docs.length, bodiesPrefetched, bodyPrefetchFailures },
  } as const
}
