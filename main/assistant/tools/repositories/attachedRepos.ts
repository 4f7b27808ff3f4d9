import { requireConnectedGitLab } from '../../../gitlab/readAccess'
import type { Site } from '../../../http/accessSource'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { type GitLabProjectRecord, listGitLabProjectsFromDb } from '../../../store/gitlab/gitlabProjects'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'

export interface AttachedRepos {
  site: Site
  /** The repositories that the model means, at least one. */
  repos: GitLabProjectRecord[]
}

/**
 * The session's repositories whose path is `repoPath`, or else those whose path contains it. Without a `repoPath`, all
 * of them are meant.
 */
export async function selectAttachedRepos(
  { resources }: BrainstormTurn,
  repoPath?: string,
): Promise<AttachedRepos> {
  const attached = resolveAttachedRepos(resources)
  if (!attached.length)
    throw new Error(
      'No repos are attached to this session. Ask the user to attach one via "Add context" first.',
    )
  const site = await requireConnectedGitLab('GitLab is not connected.')
  const part = repoPath?.trim().toLowerCase() ?? ''
  const exact = attached.filter(({ pathWithNamespace }) => pathWithNamespace.toLowerCase() === part)
  const repos = exact.length
    ? exact
    : attached.filter(({ pathWithNamespace }) => pathWithNamespace.toLowerCase().includes(part))
  if (!repos.length) throw new Error(`No attached repo matches "${repoPath}".`)
  return { site, repos }
}

function resolveAttachedRepos(resources: BrainstormTurn['resources']): GitLabProjectRecord[] {
  const gitlab = findConnectionForActiveWorkspace('gitlab')
  const ids = new Set(
    resources
      .filter(({ resourceType }) => resourceType === 'gitlab_project')
      .map(({ resourceId }) => resourceId),
  )
  return gitlab ? listGitLabProjectsFromDb(gitlab.id).filter(({ id }) => ids.has(id)) : []
}

export interface ReadyMirror {
  mirrorPath: string
  ref: string
}

export function mirrorFor(repo: GitLabProjectRecord): ReadyMirror | undefined {
  const { mirrorStatus, mirrorPath } = repo
  return mirrorStatus === 'ready' && mirrorPath ? { mirrorPath, ref: refOf(repo) } : undefined
}

export const refOf = ({ defaultBranch }: GitLabProjectRecord) => defaultBranch ?? 'HEAD'

/** Reads the repository's copy on this machine where there is one that can be read, else GitLab. */
export async function readRepo<Local, Remote>(
  repo: GitLabProjectRecord,
  fromMirror: (mirror: ReadyMirror) => Promise<Local>,
  fromGitLab: () => Promise<Remote>,
): Promise<{ source: 'mirror'; found: Local } | { source: 'api'; found: Remote }> {
  const mirror = mirrorFor(repo)
  if (mirror) {
    try {
      return { source: 'mirror', found: await fromMirror(mirror) }
    } catch {
      // Where the copy on this machine can't be read, GitLab is asked instead.
    }
  }
  return { source: 'api', found: await fromGitLab() }
}

/** Models write paths as a shell does. Git and GitLab know them only from the root, which has no name. */
export function cleanPath(path: string): string {
  const clean = path.trim().replace(/^(\.?\/)+|\/+$/g, '')
  return clean === '.' ? '' : clean
}
