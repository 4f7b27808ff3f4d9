/*
 * Answers analytics queries and starts the backfill of commit line statistics. A query's result
 * gets its portraits before it is returned, while the backfill runs as a long task.
 */
import type { analyticsRequests } from '../../../../shared/insights/analytics'
import { longTaskIds } from '../../../../shared/sync/longTasks'
import { backfillCommitLineStats } from '../../../gitlab/lineStats/backfillCommitLineStats'
import { runAnalyticsQuery } from '../../../insights/analytics/runAnalyticsQuery'
import { withPortraits } from '../../../insights/analytics/withPortraits'
import type { Handlers } from '../handler'
import { runLongTask } from '../runLongTask'

export const analyticsHandlers: Handlers<typeof analyticsRequests> = {
  analyticsQuery: async input => withPortraits(await runAnalyticsQuery(input)),
  // `runLongTask` supplies `onProgress`, which links the backfill's steps to the banner in the
  // calling window.
  analyticsBackfillCommitStats: ({ gitlabProjectId }, caller) =>
    runLongTask(longTaskIds.commitLineStats, caller, 'Backfill failed.', onProgress =>
      backfillCommitLineStats({ gitlabProjectId, onProgress }),
    ),
}
