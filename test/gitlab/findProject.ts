import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Refusal } from '../support/site/Refusal'
import { notFound, refuse } from './refusals'
import type { Call, Site } from './site'
import type { AccessLevel, GitLabProject, GitLabUser } from './siteData'

export function needCaller({ caller }: Call): GitLabUser {
  if (!caller) throw refuse(401, '401 Unauthorized')
  return caller
}

/** How much a user may see of a project: 0 for someone who is no member. */
export function accessOf(user: GitLabUser | undefined, { members }: GitLabProject): AccessLevel | 0 {
  if (!user) return 0
  return members ? (members[user.id] ?? 0) : 40
}

/** Finds the project by its id or path. Whoever may not see it is told that it isn't there. */
export function needProject(call: Call): GitLabProject {
  const { site, params } = call
  const wanted = params.project!
  const project = site.projects.find(({ id, path }) => String(id) === wanted || isSamePath(path, wanted))
  if (project && (project.visibility !== 'private' || accessOf(call.caller, project))) return project
  const moved = site.projects.find(({ earlierPaths = [] }) =>
    earlierPaths.some(path => isSamePath(path, wanted)),
  )
  if (!moved) throw notFound('Project', `there is no project "${wanted}" for this caller`)
  const location = site.url + call.path.replace(/(?<=^\/api\/v4\/projects\/)[^/]+/, String(moved.id))
  const query = call.query.size ? `?${call.query}` : ''
  throw new Refusal(301, { message: 'Moved Permanently' }, 'the project was moved', {
    location: location + query,
  })
}

export const isSamePath = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** Guests of a private project see its issues only, and a repository may be switched off for everyone. */
export function mayReadCode(user: GitLabUser | undefined, project: GitLabProject): boolean {
  return (
    !project.switchedOff?.includes('repository') &&
    (project.visibility !== 'private' || accessOf(user, project) >= 20)
  )
}

/** Where a project's repository lies. It is made on first use, since a project without a push has an empty one. */
export function repositoryFolder(site: Site, { id, defaultBranch }: GitLabProject): string {
  const folder = join(site.folder, `${id}.git`)
  if (existsSync(folder)) return folder
  for (const part of ['objects', 'refs']) mkdirSync(join(folder, part), { recursive: true })
  writeFileSync(join(folder, 'HEAD'), `ref: refs/heads/${defaultBranch}\n`)
  writeFileSync(join(folder, 'config'), '[core]\n\tbare = true\n\trepositoryformatversion = 0\n')
  return folder
}
