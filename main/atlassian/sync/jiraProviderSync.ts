import { jiraEvents } from '../../../shared/jira/jira'
import type { JiraSyncResult } from '../../../shared/jira/jiraSync'
import type { SyncRunStatus } from '../../../shared/sync/sync'
import { listTeams } from '../../store/teams/teams'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import type { ProviderSync } from '../../sync/ProviderSync'
import { checkJiraFreshness, hasNoSpaceToSync, missingOlderTickets } from './checkJiraFreshness'
import { syncJira } from './syncJira'

const LEAST_COMMENT_WINDOW_HOURS = 24
const HOUR_MS = 3_600_000

export const jiraProviderSync: ProviderSync = {
  providerId: 'jira',
  isResting: hasNoSpaceToSync,
  whatIsMissing: missingOlderTickets,
  // The check looks at tickets, and none of them tells that another was deleted, or that a sprint began.
  longestRestMs: HOUR_MS,
  check: checkJiraFreshness,
  async run(cancellation, tell) {
    const result = await syncJira({
      cancellation,
      ...commentsForTeams(),
      onProgress: progress => tell(jiraEvents.jiraSyncProgress, progress),
    })
    const { pagesSynced, ticketsSynced, sprintsSynced, statusesSynced, warnings = [] } = result
    return {
      status: jiraSyncStatus(result),
      summary: { pagesSynced, ticketsSynced, sprintsSynced, statusesSynced, warnings },
      lastSyncedAt: result.connection.lastSyncedAt,
    }
  },
}

export function jiraSyncStatus({ cancelled, warnings, confluenceError }: JiraSyncResult): SyncRunStatus {
  if (cancelled) return 'cancelled'
  return warnings?.length || confluenceError ? 'partial' : 'success'
}

/** Which comments to read. Only the standups of teams need any, as far back as the longest of them looks. */
function commentsForTeams(): { includeComments: boolean; commentWindowHours?: number } {
  const windows = listTeams(getActiveWorkspaceId()).map(({ activityWindowHours }) => activityWindowHours)
  if (!windows.length) return { includeComments: false }
  return { includeComments: true, commentWindowHours: Math.max(LEAST_COMMENT_WINDOW_HOURS, ...windows) }
}
