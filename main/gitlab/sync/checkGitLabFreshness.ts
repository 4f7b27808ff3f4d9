/*
 * Decides whether a GitLab sync is worth starting. It refreshes the stored list of projects, takes
 * the selected ones and those of the teams from the store, and looks among them for news or for
 * history that is still to be read. An empty selection is answered early, by whether there has
 * been a first sync.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { listSelectedGitLabProjectsFromDb } from '../../store/gitlab/gitlabProjects'
import { maxIso } from '../../store/sync/workspaceSyncStatus'
import type { Finding } from '../../sync/ProviderSync'
import { beginRun } from '../../sync/run'
import { createCancellation } from '../../sync/syncRegistry'
import { hadFirstSync, mirrorGitLabProjects } from '../projectMirror'
import { resolveGitLabReadAccess } from '../readAccess'
import { unionWithTeamProjects } from './chooseProjects'
import { missingOlderCommits } from './history'
import { hasGitLabProjectNews } from './projectReadings'

/** Finds out from GitLab's list of projects whether anything can have happened in those that a sync would read. */
export async function checkGitLabFreshness(connection: ConnectionSummary): Promise<Finding> {
  const run = beginRun(connection, resolveGitLabReadAccess, createCancellation(), {})
  // Has to come before the selection is read, since the records compared below come from the
  // store.
  await mirrorGitLabProjects(run)
  const selected = listSelectedGitLabProjectsFromDb(connection.id)
  if (!selected.length)
    return {
      freshness: hasNoProjectToSync(connection) ? 'unknown' : 'changes_available',
      pendingSummary: { selectedProjects: 0 },
    }
  const projects = unionWithTeamProjects(connection.id, selected)
  const active = projects.filter(project => hasGitLabProjectNews(run, project))
  // Projects without news can still need a sync, while their earlier commits aren't all read. Then
  // activeProjects is empty although the answer is changes_available.
  return {
    freshness: active.length || missingOlderCommits(connection) ? 'changes_available' : 'up_to_date',
    lastSyncedAt: maxIso(projects.map(({ lastSyncedAt }) => lastSyncedAt)),
    pendingSummary: {
      selectedProjects: projects.length,
      activeProjects: active.map(({ pathWithNamespace }) => pathWithNamespace),
    },
  }
}

/** Whether the user has chosen to sync no project at all. */
export function hasNoProjectToSync({ id }: ConnectionSummary): boolean {
  // Before the first sync an empty selection is no choice yet, as chooseProjects may still select
  // the first projects.
  return hadFirstSync(id) && !listSelectedGitLabProjectsFromDb(id).length
}
