/*
 * Refreshes, lists and selects the GitLab projects of the active workspace. A refresh needs a
 * connected GitLab and goes through the mirroring of projects, while listing reads the store
 * alone.
 */
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import {
  type GitLabProjectRecord,
  listGitLabProjectsFromDb,
  setSelectedGitLabProjectsInDb,
} from '../store/gitlab/gitlabProjects'
import { store } from '../sync/run'
import { beginGitLabWork, mirrorGitLabProjects, selectFirstProjects } from './projectMirror'

export async function refreshGitLabProjects(): Promise<GitLabProjectRecord[]> {
  const work = await beginGitLabWork()
  const { projects } = await mirrorGitLabProjects(work)
  // Selecting comes before listing, so the returned records already show the first selection.
  return store(work, connectionId => {
    selectFirstProjects(connectionId, projects)
    return listGitLabProjectsFromDb(connectionId)
  })
}

export function listCachedGitLabProjects(): GitLabProjectRecord[] {
  const connection = findConnectionForActiveWorkspace('gitlab')
  // The status isn't checked, so stored projects stay readable while GitLab is disconnected.
  return connection ? listGitLabProjectsFromDb(connection.id) : []
}

export function setSelectedGitLabProjects(projectIds: readonly string[]): GitLabProjectRecord[] {
  const connection = findConnectionForActiveWorkspace('gitlab')
  if (connection?.status !== 'connected') throw new Error('Connect GitLab before choosing projects.')
  return setSelectedGitLabProjectsInDb(connection.id, projectIds)
}
