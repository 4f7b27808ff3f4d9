import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { type AccessSource, currentAccess, type Site } from '../../http/accessSource'
import { isSecureAddress } from '../../http/isSecureAddress'
import { summarizeError } from '../../log'
import {
  type GitLabProjectRecord,
  getGitLabProjectFromDb,
  updateGitLabProjectMirror,
} from '../../store/gitlab/gitlabProjects'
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
      await fetchInto(mirrorPath, current.id, access, stop)
      updateGitLabProjectMirror(current.id, { mirrorStatus: 'ready', mirrorPath, mirrorError: null })
      return mirrorPath
    }
    updateGitLabProjectMirror(current.id, { mirrorStatus: 'cloning', mirrorPath, mirrorError: null })
    try {
      await rm(mirrorPath, { recursive: true, force: true, maxRetries: 3 })
      await mkdir(dirname(mirrorPath), { recursive: true, mode: 0o700 })
      const args = ['clone', '--mirror', '--', address, mirrorPath]
      await runGitWithAccess(await currentAccess(access), args, { signal: stop })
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
    await fetchInto(mirrorPath, current.id, access, stop)
    return mirrorPath
  })
}

async function fetchInto(
  mirrorPath: string,
  projectId: string,
  access: AccessSource,
  signal: AbortSignal,
): Promise<void> {
  const run = { repository: mirrorPath, signal }
  await runGitWithAccess(await currentAccess(access), ['fetch', '--prune', 'origin'], run)
  updateGitLabProjectMirror(projectId, { lastFetchedAt: new Date().toISOString() })
}

/** As it is when its turn has come: an earlier clone may have changed it, and the connection may have gone. */
function requireProject(projectId: string): GitLabProjectRecord {
  const project = getGitLabProjectFromDb(projectId)
  if (!project) throw new Error('GitLab project not found.')
  return project
}

async function requireCloneAddress({
  cloneUrlHttps,
  repositorySizeBytes = 0,
}: GitLabProject): Promise<string> {
  if (repositorySizeBytes > MIRROR_SIZE_WARNING_BYTES) {
    const size = Math.round(repositorySizeBytes / MEBIBYTE)
    throw new Error(`Repository is about ${size} MB. Clone is disabled above 500 MB; use API-only sync.`)
  }
  if (!(await isGitAvailable()))
    throw new Error('git is not available on PATH. Install git or use API-only commit sync.')
  const address = authenticatedCloneUrl(cloneUrlHttps)
  if (!address) throw new Error('This project has no HTTPS clone URL.')
  return address
}

function isGitAvailable(): Promise<boolean> {
  return runGit(['--version']).then(
    () => true,
    () => false,
  )
}

function authenticatedCloneUrl(cloneUrl = ''): string | undefined {
  if (!isSecureAddress(cloneUrl)) return undefined
  const url = new URL(cloneUrl)
  url.username = 'oauth2'
  url.password = ''
  return url.href
}
