import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { currentAccess, type Site } from '../../http/accessSource'
import { summarizeError } from '../../log'
import {
  type GitLabProjectRecord,
  getGitLabProjectFromDb,
  updateGitLabProjectMirror,
} from '../../store/gitlab/gitlabProjects'
import { authenticatedCloneUrl } from './cloneAddress'
import { cloneBeside } from './cloneBeside'
import { fetchMirror } from './fetchMirror'
import { runGitWithAccess } from './gitCredentials'
import { isHealthyMirror, mirrorDirectory } from './mirrorFolder'
import { runMirrorJob } from './mirrorJobs'
import { runGit } from './runGit'

const MEBIBYTE = 1024 * 1024
const MIRROR_SIZE_WARNING_BYTES = 500 * MEBIBYTE

/**
 * Copies a repository with all its branches to this machine, or brings a copy that is there up to date, and answers
 * where it is. With the `signal` of a sync, git ends when that is stopped.
 */
export function cloneGitLabMirror(
  { connection, access }: Site,
  project: Pick<GitLabProject, 'id'>,
  signal?: AbortSignal,
): Promise<string> {
  return runMirrorJob(project.id, signal, async stop => {
    const current = requireProject(project.id)
    const address = await requireCloneAddress(current)
    const mirrorPath = mirrorDirectory(connection.id, current)
    if (current.mirrorStatus === 'ready' && (await isHealthyMirror(mirrorPath))) {
      await fetchMirror(mirrorPath, current, access, stop)
      updateGitLabProjectMirror(current.id, { mirrorStatus: 'ready', mirrorPath, mirrorError: null })
      return mirrorPath
    }
    updateGitLabProjectMirror(current.id, { mirrorStatus: 'cloning', mirrorPath, mirrorError: null })
    try {
      await cloneBeside(mirrorPath, async folder => {
        const args = ['clone', '--mirror', '--', address, folder]
        await runGitWithAccess(await currentAccess(access), args, { signal: stop })
      })
    } catch (error) {
      const mirrorError = summarizeError(error).replace(/^Cloning into .*\n/m, '')
      updateGitLabProjectMirror(current.id, { mirrorStatus: 'error', mirrorError })
      throw new Error(mirrorError, { cause: error })
    }
    const lastFetchedAt = new Date().toISOString()
    updateGitLabProjectMirror(current.id, { mirrorStatus: 'ready', lastFetchedAt })
    return mirrorPath
  })
}

/** Brings a mirror up to date, and answers where it is. */
export function fetchGitLabMirror(
  { connection, access }: Site,
  project: Pick<GitLabProject, 'id'>,
  signal?: AbortSignal,
): Promise<string> {
  return runMirrorJob(project.id, signal, async stop => {
    const current = requireProject(project.id)
    if (current.mirrorStatus !== 'ready') throw new Error('Clone this repository before fetching updates.')
    const mirrorPath = current.mirrorPath ?? mirrorDirectory(connection.id, current)
    await fetchMirror(mirrorPath, current, access, stop)
    return mirrorPath
  })
}

/**
 * Reads the project from the store once it is its turn: an earlier clone may have changed it, and the connection may
 * have gone.
 */
function requireProject(projectId: string): GitLabProjectRecord {
  const project = getGitLabProjectFromDb(projectId)
  if (!project) throw new Error('GitLab project not found.')
  return project
}

async function requireCloneAddress(project: GitLabProject): Promise<string> {
  const { repositorySizeBytes = 0 } = project
  if (repositorySizeBytes > MIRROR_SIZE_WARNING_BYTES) {
    const size = Math.round(repositorySizeBytes / MEBIBYTE)
    throw new Error(`Repository is about ${size} MB. Clone is disabled above 500 MB; use API-only sync.`)
  }
  if (!(await isGitAvailable()))
    throw new Error('git is not available on PATH. Install git or use API-only commit sync.')
  return authenticatedCloneUrl(project)
}

function isGitAvailable(): Promise<boolean> {
  return runGit(['--version']).then(
    () => true,
    () => false,
  )
}
