import {
  type GitLabBranch,
  MOST_LISTED_ENTRIES,
  type RepositoryFileContent,
  type RepositoryTreeEntry,
  SHOWN_FILE_CHARACTERS,
} from '../../shared/gitlab/gitlabRepositories'
import { failedWith } from '../http/errors'
import { getGitLabProject } from './client/projects'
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
  try {
    return await listGitLabRepositoryTree(site, project, ref, path)
  } catch (error) {
    // A repository without a push has no folder at all, not even its root.
    if (!path && failedWith(error, 404) && (await getGitLabProject(site, project)).isEmpty) return []
    throw error
  }
}

/** As much of a file as the page shows, and the length of all of it: tens of megabytes would hold up the window. */
export async function getGitLabRepositoryFile(
  projectId: string,
  ref: string,
  path: string,
): Promise<RepositoryFileContent> {
  const { project, ...site } = await requireGitLabProjectContext(projectId, NOT_CACHED)
  const file = await getFile(site, project, ref, path)
  return { ...file, content: file.content.slice(0, SHOWN_FILE_CHARACTERS), length: file.content.length }
}

export async function listCachedGitLabBranches(projectId: string): Promise<GitLabBranch[]> {
  const { project, ...site } = await requireGitLabProjectContext(projectId)
  const branches = await listGitLabBranches(site, project)
  const { defaultBranch } = project
  const areAllListed = branches.length < MOST_LISTED_ENTRIES
  if (areAllListed || !defaultBranch || branches.some(({ name }) => name === defaultBranch)) return branches
  // GitLab lists the first branches by name, and the default one may come later.
  return [{ name: defaultBranch, default: true }, ...branches]
}
