/*
 * Runs one sync of GitLab in fixed steps over a single run object, which carries the connection,
 * the counts, the warnings and whether the run was cancelled. Projects are chosen first; their
 * commits are read into a list of readings, and the later steps for members, merge requests,
 * mirrors and histories work on that list. The merge request step adds its outcome to a reading
 * before noting it in the store. A finished run and a cancelled one both end in a result put
 * together from the run and the stored projects.
 */
import type { GitLabSyncResult } from '../../../shared/gitlab/gitlabSync'
import { failedWith } from '../../http/errors'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import { listGitLabProjectsFromDb } from '../../store/gitlab/gitlabProjects'
import { store, unlessOver, unlessStopped, warnOfFailure, workOn } from '../../sync/run'
import { noteFirstSync } from '../projectMirror'
import { requireConnectedGitLab } from '../readAccess'
import { chooseProjects } from './chooseProjects'
import {
  beginGitLabRun,
  GITLAB_PROJECT_CONCURRENCY,
  type GitLabSyncOptions,
  type GitLabSyncRun,
  report,
} from './gitlabRun'
import { readHistories } from './history'
import { syncMirrors } from './mirrors'
import { ensureGitLabUsersFromCommits, refreshGitLabUsersFromProjectMembers } from './people'
import { syncProjectCommits } from './projectCommits'
import { syncProjectMergeRequests } from './projectMergeRequests'
import { noteReading, type ProjectReading } from './projectReadings'

/** Brings what is stored of the active workspace's GitLab up to date. A failure of one project is a warning. */
export async function syncGitLab(options: GitLabSyncOptions): Promise<GitLabSyncResult> {
  const { connection } = await requireConnectedGitLab()
  const run = beginGitLabRun(connection, options)
  report(run, 'projects', 'Refreshing GitLab projects')
  await unlessStopped(run, () => chooseProjects(run, options.projectIds))
  // Ends before the time of the last sync is written, so a run stopped here leaves that time as it
  // was.
  if (run.cancelled) return endOf(run)

  const readings = await syncCommits(run)
  if (readings.some(({ earliestAdded }) => earliestAdded))
    await unlessOver(run, () => ensureGitLabUsersFromCommits(run))
  report(run, 'commits', 'Refreshing GitLab members from selected projects')
  const projects = readings.map(({ project }) => project)
  await unlessStopped(run, () => refreshGitLabUsersFromProjectMembers(run, projects))
  await syncMergeRequests(run, readings)
  await syncMirrors(run, readings)
  await unlessStopped(run, () => readHistories(run, readings))
  if (!run.cancelled) report(run, 'links', 'Finished linking commits to Jira tickets')

  const lastSyncedAt = new Date().toISOString()
  await unlessOver(run, () =>
    store(run, connectionId => {
      setConnectionLastSyncedAt(connectionId, lastSyncedAt)
      // Only a full run counts as the first sync, not one that was cancelled or limited to some
      // projects. An empty list of ids is no limit.
      if (!run.cancelled && !options.projectIds?.length) noteFirstSync(connectionId)
      run.connection = { ...run.connection, lastSyncedAt }
    }),
  )
  return endOf(run)
}

async function syncCommits(run: GitLabSyncRun): Promise<ProjectReading[]> {
  const readings = await workOn(
    run,
    run.selectedProjects,
    (project, index) => syncProjectCommits(run, project, index),
    GITLAB_PROJECT_CONCURRENCY,
  )
  // A project without a reading leaves a gap, and the later steps pass it over: [a, undefined, b]
  // becomes [a, b].
  return readings.flatMap(reading => reading ?? [])
}

async function syncMergeRequests(run: GitLabSyncRun, readings: readonly ProjectReading[]): Promise<void> {
  await workOn(
    run,
    readings,
    async reading => {
      const { project } = reading
      try {
        await syncProjectMergeRequests(run, project)
        reading.mergeRequests = 'read'
      } catch (error) {
        // A 403 marks them as closed, and warns only if it speaks of a fine-grained token. Other
        // failures, such as a 500, warn and leave the mark as it was.
        if (failedWith(error, 403)) reading.mergeRequests = 'closed'
        if (!areSwitchedOff(error)) warnOfFailure(run, `${project.pathWithNamespace}: merge requests`, error)
      }
      await store(run, connectionId => noteReading(connectionId, reading))
    },
    GITLAB_PROJECT_CONCURRENCY,
  )
}

/**
 * Whether a project's merge requests seem to be switched off. GitLab answers the same to an account that may not see
 * them, but says so when it is only the token that lacks a permission.
 */
function areSwitchedOff(error: unknown): boolean {
  // The cast holds because `failedWith` is true of a ProviderError alone, so it has to be asked
  // first.
  return failedWith(error, 403) && !(error as Error).message.includes('fine-grained')
}

function endOf(run: GitLabSyncRun): GitLabSyncResult {
  const { connection, cancelled, warnings } = run
  if (cancelled) report(run, 'cancelled', 'GitLab sync cancelled')
  else report(run, 'complete', 'GitLab sync complete')
  // `cancelled` and `warnings` are left out when there is nothing to tell, since spreading a false
  // value or 0 adds no key.
  return {
    connection,
    projectsSynced: run.projectsSynced,
    selectedProjects: run.selectedProjects,
    commitsSynced: run.commitsSynced,
    linksCreated: run.linksCreated,
    ...(cancelled && { cancelled }),
    ...(warnings.length && { warnings }),
    projects: listGitLabProjectsFromDb(connection.id),
  }
}
