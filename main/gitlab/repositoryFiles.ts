import type {
  GitLabBranch,
  RepositoryFileContent,
  RepositoryTreeEntry,
} from '../../shared/gitlab/gitlabRepositories'
import {
  getGitLabRepositoryFile as getFile,
  listGitLabBranches,
  listGitLabRepositoryTree,
} from './client/repository'
import { requireGitLabProjectContext } from './readAccess'

const NOT_CACHED = 'GitLab project not found in cache.'

export async function getGitLabRepositoryTree(
  projectId: string,
  ref: string,
  path?: string,
): Promise<RepositoryTreeEntry[]> {
  const { project, ...site } = await requireGitLabProjectContext(projectId, NOT_CACHED)
  return listGitLabRepositoryTree(site, project, ref, path)
}

export async function getGitLabRepositoryFile(
  projectId: string,
  ref: string,
  path: string,
): Promise<RepositoryFileContent> {
  const { project, ...site } = await requireGitLabProjectContext(projectId, NOT_CACHED)
  return getFile(site, project, ref, path)
}

export async function listCachedGitLabBranches(projectId: string): Promise<GitLabBranch[]> {
  const { project, ...site } = await requireGitLabProjectContext(projectId)
  return listGitLabBranches(site, project)
}
