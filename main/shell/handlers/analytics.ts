/*
 * Answers the analytics requests. The backfill of commit line statistics runs as a long task that
 * reports to the calling window, and the other entries refuse with a message.
 */
import { analyticsRequests } from '../../../shared/analytics'
import { longTaskIds } from '../../../shared/longTasks'
import { backfillCommitLineStats } from '../../gitlab/lineStats/backfillCommitLineStats'
import { type Handlers, notBuiltYet } from '../handler'
import { runLongTask } from '../runLongTask'

/**
 * An entry that is new in the table falls into `later` and is refused until it is picked out here.
 */
const { analyticsBackfillCommitStats, ...later } = analyticsRequests

export const analyticsHandlers: Handlers<typeof analyticsRequests> = {
  analyticsBackfillCommitStats: ({ gitlabProjectId }, caller) =>
    runLongTask(longTaskIds.commitLineStats, caller, 'Backfill failed.', onProgress =>
      backfillCommitLineStats({ gitlabProjectId, onProgress }),
    ),
  ...notBuiltYet(later, 'show analytics'),
}
