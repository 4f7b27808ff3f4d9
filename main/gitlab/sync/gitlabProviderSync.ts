/*
 * Fits the GitLab sync to the interface that all providers share: it hands over the checks, starts
 * the sync, and turns its result into a status and a summary.
 */
import { gitlabEvents } from '../../../shared/gitlab/gitlab'
import type { GitLabSyncResult } from '../../../shared/gitlab/gitlabSync'
import type { SyncRunStatus } from '../../../shared/sync/sync'
import type { ProviderSync } from '../../sync/ProviderSync'
import { checkGitLabFreshness, hasNoProjectToSync } from './checkGitLabFreshness'
import { missingOlderCommits } from './history'
import { syncGitLab } from './syncGitLab'

export const gitlabProviderSync: ProviderSync = {
  providerId: 'gitlab',
  isResting: hasNoProjectToSync,
  whatIsMissing: missingOlderCommits,
  check: checkGitLabFreshness,
  async run(cancellation, tell) {
    // No project ids are passed, so the run works on the selected projects and those of the teams.
    const result = await syncGitLab({
      cancellation,
      onProgress: progress => tell(gitlabEvents.gitlabSyncProgress, progress),
    })
    const { selectedProjects, commitsSynced, linksCreated, warnings = [] } = result
    return {
      status: gitlabSyncStatus(result),
      summary: { selectedProjects: selectedProjects.length, commitsSynced, linksCreated, warnings },
      lastSyncedAt: result.connection.lastSyncedAt,
    }
  },
}

/**
 * Cancelling outweighs warnings: a cancelled run with two warnings is cancelled, not partial. An
 * empty list of warnings counts as success.
 */
export function gitlabSyncStatus({ cancelled, warnings }: GitLabSyncResult): SyncRunStatus {
  if (cancelled) return 'cancelled'
  return warnings?.length ? 'partial' : 'success'
}
