import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { dataFolder } from '../../../platform'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { runGit } from './runGit'

/**
 * The folder of all mirrors that are read through a connection. It is deleted along with the connection, whose id may
 * come from the cloud account, so no id may lead to another folder.
 */
export function mirrorsFolder(connectionId: string): string {
  if (!connectionId) throw new Error('This connection has no id.')
  return join(dataFolder(), 'git-mirrors', encodeURIComponent(connectionId).replaceAll('.', '%2E'))
}

/**
 * Where a project's mirror lies. The folder is deleted before a clone, so its name is GitLab's number for the project
 * and can't be anything else.
 */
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

/** A digest that stays the same as long as no branch or tag of a mirror moves. Nothing when git can't tell. */
export async function mirrorRefsDigest(mirrorPath: string): Promise<string | undefined> {
  const format = '--format=%(objectname) %(refname)'
  const refs = await runGit(['for-each-ref', format], { repository: mirrorPath }).catch(() => undefined)
  return refs && createHash('sha1').update(refs).digest('hex')
}
