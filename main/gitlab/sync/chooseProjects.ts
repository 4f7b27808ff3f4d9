/*
 * Settles which projects a sync run works on, and records them on the run with the warnings that
 * follow. GitLab's list goes into the store first, and the choice is then made from the stored
 * records. The union with the projects of the teams also serves the freshness check and the
 * reading of histories.
 */
import {
  type GitLabProjectRecord,
  listGitLabProjectsFromDb,
  listSelectedGitLabProjectsFromDb,
} from '../../store/gitlab/gitlabProjects'
import { listTeamGitLabProjectIds } from '../../store/teams/teams'
import { store } from '../../sync/run'
import { mirrorGitLabProjects, selectFirstProjects } from '../projectMirror'
import type { GitLabSyncRun } from './gitlabRun'

/**
 * Brings the list of projects up to date, and chooses those that the run works on: the ones asked for, or else the
 * selected ones and those of the teams.
 */
export async function chooseProjects(run: GitLabSyncRun, projectIds: readonly string[] = []): Promise<void> {
  const { projects, deleted } = await mirrorGitLabProjects(run)
  run.projectsSynced = projects.length
  run.emptyProjectIds = new Set(projects.filter(({ isEmpty }) => isEmpty).map(({ id }) => id))
  run.selectedProjects = await store(run, connectionId => {
    // Ids that the connection has no project for drop out without a word, unless none is left. The
    // selection isn't touched here.
    if (projectIds.length)
      return listGitLabProjectsFromDb(connectionId).filter(({ id }) => projectIds.includes(id))
    const chosen = unionWithTeamProjects(connectionId, listSelectedGitLabProjectsFromDb(connectionId))
    if (chosen.length) return chosen
    selectFirstProjects(connectionId, projects)
    // Read again, because the selection was written just now.
    return listSelectedGitLabProjectsFromDb(connectionId)
  })
  if (projectIds.length && !run.selectedProjects.length)
    run.warnings.push('No matching GitLab projects were found for this team.')
  if (deleted)
    run.warnings.push(
      `Marked ${deleted} cached GitLab projects deleted because GitLab no longer returned them`,
    )
}

export function unionWithTeamProjects(
  connectionId: string,
  chosen: readonly GitLabProjectRecord[],
): GitLabProjectRecord[] {
  // Chosen projects come first and aren't repeated: with A and B chosen, and B and C in teams, the
  // result is A, B, C.
  const ids = new Set(listTeamGitLabProjectIds(connectionId))
  for (const { id } of chosen) ids.delete(id)
  return [...chosen, ...listGitLabProjectsFromDb(connectionId).filter(({ id }) => ids.has(id))]
}
