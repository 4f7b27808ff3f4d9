import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { dataFolder } from '../../../platform'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { runGit } from './runGit'

/**
 * All mirrors that are read through a connection. The folder is deleted along with it, and the cloud account gives its
 * connections their ids: none of them may lead to another folder.
 */
export function mirrorsFolder(connectionId: string): string {
  if (!connectionId) throw new Error('This connection has no id.')
  return join(dataFolder(), 'git-mirrors', encodeURIComponent(connectionId).replaceAll('.', '%2E'))
}

/** Named after GitLab's number for the project, and after nothing else: the folder is deleted before a clone. */
export function mirrorDirectory(connectionId: string, { source }: Pick<GitLabProject, 'source'>): string {
  if (!/^\d+$/.test(source.externalId)) throw new Error('This project has no GitLab project number.')
  return join(mirrorsFolder(connectionId), source.externalId)
}

export async function isHealthyMirror(mirrorPath: string): Promise<boolean> {
  return runGit(['rev-parse', '--git-dir'], { repository: mirrorPath }).then(
    () => true,
    () => false,
  )
}

/** Stays the same as long as no branch or tag has moved. Nothing when git can't tell. */
export async function mirrorRefsDigest(mirrorPath: string): Promise<string | undefined> {
  const format = '--format=%(objectname) %(refname)'
  const refs = await runGit(['for-each-ref', format], { repository: mirrorPath }).catch(() => undefined)
  return refs && createHash('sha1').update(refs).digest('hex')
}
