import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { GitLabSyncProgress } from '../../../shared/gitlab/gitlabSync'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { beginRun, type SyncRun } from '../../sync/run'
import type { SyncCancellation } from '../../sync/syncRegistry'
import { resolveGitLabReadAccess } from '../readAccess'
import { beginCommitLinking, type CommitLinking } from '../storeCommits'

export const GITLAB_PROJECT_CONCURRENCY = 3

export interface GitLabSyncOptions {
  /** The cancellation of the workspace's slot in the registry. */
  cancellation: SyncCancellation
  onProgress?: (progress: GitLabSyncProgress) => void
  /** Syncs only these projects, as for a team. The user's selection stays as it is. */
  projectIds?: readonly string[]
  /** Whether commits are linked only by keys of stored tickets; true when absent. */
  strictJiraKeys?: boolean
}

export interface GitLabSyncRun extends SyncRun {
  readonly linking: CommitLinking
  readonly onProgress?: (progress: GitLabSyncProgress) => void
  /** How many projects GitLab listed. */
  projectsSynced: number
  /** The projects to which nothing was ever pushed. */
  emptyProjectIds: ReadonlySet<string>
  /** The projects that the run works on. */
  selectedProjects: GitLabProjectRecord[]
  commitsSynced: number
  linksCreated: number
}

export function beginGitLabRun(
  connection: ConnectionSummary,
  { cancellation, onProgress, strictJiraKeys }: GitLabSyncOptions,
): GitLabSyncRun {
  return beginRun(connection, resolveGitLabReadAccess, cancellation, {
    linking: beginCommitLinking(strictJiraKeys),
    onProgress,
    projectsSynced: 0,
    emptyProjectIds: new Set(),
    selectedProjects: [],
    commitsSynced: 0,
    linksCreated: 0,
  })
}

/** Reports a run's progress, without a percentage: how many commits are new shows only when all are read. */
export function report(
  { onProgress, projectsSynced, commitsSynced, linksCreated }: GitLabSyncRun,
  phase: GitLabSyncProgress['phase'],
  message: string,
  place?: Pick<GitLabSyncProgress, 'projectPath' | 'projectIndex' | 'projectTotal'>,
): void {
  onProgress?.({ phase, message, ...place, projectsSynced, commitsSynced, linksCreated })
}
