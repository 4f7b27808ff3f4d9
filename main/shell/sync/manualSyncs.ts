/*
 * Runs the Jira, GitLab and Confluence syncs that are recorded as manual. Each takes the active
 * workspace and its connection, and hands recordSync a description of the run, a function that
 * does the work and another that turns the result into a status and summary. The end that comes
 * back is unwrapped into a return value or a thrown error. Jira and GitLab first claim a slot for
 * the workspace, which also supplies the cancellation; Confluence claims none.
 */
import type { AppWindow } from '../../../platform'
import type { ConfluenceRefreshInput, ConfluenceRefreshResult } from '../../../shared/confluence/confluence'
import { gitlabEvents } from '../../../shared/gitlab/gitlab'
import type { GitLabSyncInput, GitLabSyncResult } from '../../../shared/gitlab/gitlabSync'
import { jiraEvents } from '../../../shared/jira/jira'
import type { JiraSyncInput, JiraSyncResult } from '../../../shared/jira/jiraSync'
import type { SyncProviderId, SyncScopeType } from '../../../shared/sync/sync'
import { confluenceOutcome } from '../../atlassian/confluence/confluenceProviderSync'
import { refreshConfluenceDocs } from '../../atlassian/confluence/refreshDocs'
import { jiraSyncStatus } from '../../atlassian/sync/jiraProviderSync'
import { syncJira } from '../../atlassian/sync/syncJira'
import { gitlabSyncStatus } from '../../gitlab/sync/gitlabProviderSync'
import { syncGitLab } from '../../gitlab/sync/syncGitLab'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { cancellable, withGitLabSyncSlot, withJiraSyncSlot } from '../../sync/syncRegistry'
import { progressOf } from '../workspaces/shownWorkspace'
import { recordSync, type SyncEnd } from './recordSync'

const unknownFailure = 'Unknown sync error'

/** Fails at once while another Jira sync of the workspace runs. */
export function runManualJiraSync(input: JiraSyncInput, caller: AppWindow): Promise<JiraSyncResult> {
  const { projectIds = [], includeConfluence = false, includeComments = false, commentWindowHours } = input
  // Read once, before the slot is claimed, so that the slot, the progress and the run name the
  // same workspace even if the user switches during the sync.
  const workspaceId = getActiveWorkspaceId()
  // Progress goes to the window that asked, not to the other open ones.
  const tell = progressOf(workspaceId, [caller])
  return withJiraSyncSlot(workspaceId, async cancellation => {
    const connectionId = findConnectionForActiveWorkspace('jira')?.id
    const end = await recordSync({
      run: {
        workspaceId,
        connectionId,
        ...scopeOf('jira', 'jira-project', projectIds),
        trigger: 'manual',
        summary: { projectIds, includeConfluence, includeComments },
      },
      connectionId,
      // Passed as a function, not as a promise, so that the run can be stored before the first
      // request goes out.
      sync: () =>
        syncJira({
          cancellation,
          projectIds,
          includeConfluence,
          includeComments,
          commentWindowHours,
          onProgress: progress => tell(jiraEvents.jiraSyncProgress, progress),
        }),
      // Parts that the result lacks are counted as empty: without a confluence part,
      // confluenceDocs is 0.
      outcomeOf: result => ({
        status: jiraSyncStatus(result),
        summary: {
          projects: result.projectsSynced,
          selectedProjects: result.selectedProjects.length,
          pagesSynced: result.pagesSynced,
          ticketsSynced: result.ticketsSynced,
          sprintsSynced: result.sprintsSynced,
          statusesSynced: result.statusesSynced,
          confluenceDocs: result.confluence?.docs.length ?? 0,
          warnings: result.warnings ?? [],
          confluenceError: result.confluenceError,
        },
      }),
      failedSummary: { projectIds },
      unknownFailure,
    })
    // Throws when the sync failed, so the caller's promise rejects, but only after recordSync has
    // dealt with the failure.
    return resultOf(end)
  })
}

/** Fails at once while another GitLab sync of the workspace runs. */
export function runManualGitLabSync(input: GitLabSyncInput, caller: AppWindow): Promise<GitLabSyncResult> {
  const { projectIds = [], strictJiraKeys = true } = input
  const workspaceId = getActiveWorkspaceId()
  const tell = progressOf(workspaceId, [caller])
  return withGitLabSyncSlot(workspaceId, async cancellation => {
    // Without a connection this is undefined and the run is started all the same, so the failure
    // "Connect GitLab before syncing." is on record too.
    const connectionId = findConnectionForActiveWorkspace('gitlab')?.id
    const end = await recordSync({
      run: {
        workspaceId,
        connectionId,
        ...scopeOf('gitlab', 'gitlab-project', projectIds),
        trigger: 'manual',
        summary: { projectIds, strictJiraKeys },
      },
      connectionId,
      sync: () =>
        syncGitLab({
          cancellation,
          projectIds,
          strictJiraKeys,
          onProgress: progress => tell(gitlabEvents.gitlabSyncProgress, progress),
        }),
      outcomeOf: result => ({
        status: gitlabSyncStatus(result),
        summary: {
          projects: result.projects.length,
          selectedProjects: result.selectedProjects.length,
          commitsSynced: result.commitsSynced,
          linksCreated: result.linksCreated,
          warnings: result.warnings ?? [],
        },
      }),
      failedSummary: { projectIds },
      unknownFailure,
    })
    return resultOf(end)
  })
}

/** May overlap with another refresh: both write the same pages. */
export async function runManualConfluenceRefresh({
  spaceKeys = [],
}: ConfluenceRefreshInput): Promise<ConfluenceRefreshResult> {
  const workspaceId = getActiveWorkspaceId()
  // Confluence is reached through the Jira connection, so the id is looked up under 'jira'.
  const connectionId = findConnectionForActiveWorkspace('jira')?.id
  const end = await recordSync({
    run: {
      workspaceId,
      connectionId,
      ...scopeOf('confluence', 'confluence-space', spaceKeys),
      trigger: 'manual',
      summary: { spaceKeys },
    },
    connectionId,
    // With no slot to supply a cancellation, the refresh is tied to the workspace by cancellable
    // instead.
    sync: () => cancellable(workspaceId, () => refreshConfluenceDocs({ spaceKeys })),
    outcomeOf(result) {
      const { status, summary } = confluenceOutcome(result)
      // spaceKeys is spread in last, so the run keeps the keys that were asked for, whatever the
      // outcome's summary holds.
      return { status, summary: { ...summary, spaceKeys } }
    },
    failedSummary: { spaceKeys },
    unknownFailure,
  })
  return resultOf(end)
}

/**
 * An empty choice stands for the whole provider: 'gitlab' with [] gives the scopeKey 'gitlab',
 * while ['b', 'a'] gives 'a,b' with the scopeType passed as part. The list is copied because sort
 * works in place and the same array also goes into the run's summary.
 */
function scopeOf(providerId: SyncProviderId, part: SyncScopeType, chosen: readonly string[]) {
  if (!chosen.length) return { providerId, scopeType: 'provider', scopeKey: providerId } as const
  return { providerId, scopeType: part, scopeKey: [...chosen].sort().join(',') }
}

/**
 * Tests for the key and not its value, so a sync that returns undefined still counts as finished.
 */
function resultOf<Result>(end: SyncEnd<Result>): Result {
  if ('result' in end) return end.result
  throw end.error
}
