/*
 * Runs a Jira sync in the background once findNews gives something to act on. The sync holds the
 * workspace's slot from the beginning of its recorded run to its end, and the cancellation that
 * comes with the slot is passed down to syncJira. The teams of the workspace decide whether
 * comments are fetched and how far back.
 */
import { jiraEvents } from '../../../shared/jira'
import { syncJira } from '../../atlassian/sync/syncJira'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listTeams } from '../../store/teams/teams'
import { getJiraSyncCancellation, withJiraSyncSlot } from '../../sync/syncRegistry'
import { checkJiraFreshness } from './checkJiraFreshness'
import { findNews, type ProviderSyncOptions } from './findNews'
import {
  markProviderFresh,
  markProviderNeedsAttention,
  markProviderSyncing,
  wholeProvider,
} from './freshnessMarks'
import { jiraSyncStatus } from './jiraSyncStatus'
import { recordSync } from './recordSync'
import { progressOf } from './shownWorkspace'

/**
 * In hours. A team that looks back less than this still gets a full day of comments.
 */
const LEAST_COMMENT_WINDOW_HOURS = 24

/** Skipped while another Jira sync of the workspace runs. */
export async function runJiraAutoSync(
  workspaceId: string,
  { trigger, force }: ProviderSyncOptions,
): Promise<void> {
  // A cancellation exists while a sync holds the slot, so finding one means that a sync is under
  // way.
  if (getJiraSyncCancellation(workspaceId)) return
  const news = await findNews(workspaceId, checkJiraFreshness, force)
  if (!news) return
  await withJiraSyncSlot(workspaceId, cancellation =>
    recordSync({
      run: { ...wholeProvider(workspaceId, 'jira'), trigger, summary: news.pendingSummary },
      connectionId: findConnectionForActiveWorkspace('jira')?.id,
      // Marked as syncing in here, after the run has begun, so that an error in marking is
      // recorded as a failed run too. Progress is dropped while another workspace is shown, but
      // the sync itself isn't stopped by that.
      async sync() {
        markProviderSyncing(news)
        return syncJira({
          cancellation,
          ...commentsForTeams(workspaceId),
          onProgress: progressOf(workspaceId, jiraEvents.jiraSyncProgress),
        })
      },
      // The status is worked out from the whole result, while the summary keeps just the counts,
      // the warnings and the Confluence error. Absent warnings become an empty list.
      outcomeOf: result => {
        const { pagesSynced, ticketsSynced, sprintsSynced, statusesSynced, confluenceError } = result
        const counts = { pagesSynced, ticketsSynced, sprintsSynced, statusesSynced }
        const summary = { ...counts, warnings: result.warnings ?? [], confluenceError }
        return { status: jiraSyncStatus(result), summary }
      },
      unknownFailure: 'Unable to run background sync.',
      mark: end =>
        'result' in end
          ? markProviderFresh(workspaceId, 'jira', end.result.connection.lastSyncedAt)
          : markProviderNeedsAttention(workspaceId, 'jira', end.message),
    }),
  )
}

/** Only teams' standups need comments, as far back as the longest of them looks. */
function commentsForTeams(workspaceId: string): { includeComments: boolean; commentWindowHours?: number } {
  const windows = listTeams(workspaceId).map(({ activityWindowHours }) => activityWindowHours)
  // Has to come before the maximum: with no windows that would give 24, and comments would be
  // fetched for nobody.
  if (!windows.length) return { includeComments: false }
  // Windows of 8 and 72 hours give 72, while 8 and 12 give 24.
  return { includeComments: true, commentWindowHours: Math.max(LEAST_COMMENT_WINDOW_HOURS, ...windows) }
}
