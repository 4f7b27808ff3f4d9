/*
 * Describes projects, one at a time or in lists for everyone, a group or a user. The three lists
 * start from seenBy, which leaves out what the caller may not see, narrow that down and pass it to
 * listProjects for order and pages. projectReply shapes each project, and looks into the
 * repository's folder for what the site's data doesn't tell.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { accessOf, mayReadCode, needCaller, needProject, repositoryFolder } from '../findProject'
import { listPage } from '../listPage'
import { runGit } from '../runGit'
import type { Call, Routes } from '../site'
import type { GitLabProject } from '../siteData'

/** Someone who may not read the code gets neither the statistics nor the name of the default branch. */
async function projectReply(call: Call, project: GitLabProject): Promise<object> {
  const { site, caller, query } = call
  const { id, path, name, visibility, defaultBranch, lastActivityAt, repositorySize } = project
  const webUrl = `${site.url}/${path}`
  const readsCode = mayReadCode(caller, project)
  // Statistics have to be asked for and need level 20; without either the field is missing and not
  // zero.
  const withStatistics = query.get('statistics') === 'true' && accessOf(caller, project) >= 20
  // A size in the site's data goes before the measured one, so git runs only if there is none.
  const size = withStatistics ? (repositorySize ?? (await sizeOf(repositoryFolder(site, project)))) : 0
  return {
    id,
    description: null,
    name,
    path: path.split('/').at(-1),
    path_with_namespace: path,
    name_with_namespace: path.replaceAll('/', ' / '),
    visibility,
    web_url: webUrl,
    http_url_to_repo: `${webUrl}.git`,
    ssh_url_to_repo: `git@${new URL(site.url).hostname}:${path}.git`,
    avatar_url: null,
    archived: false,
    empty_repo: isEmpty(repositoryFolder(site, project)),
    last_activity_at: lastActivityAt,
    ...(readsCode ? { default_branch: defaultBranch } : {}),
    ...(withStatistics ? { statistics: { repository_size: size, storage_size: size } } : {}),
  }
}

/** Whether a repository has no branch yet. Its files tell, since asking git takes too long for a list of projects. */
const isEmpty = (folder: string) =>
  !existsSync(join(folder, 'packed-refs')) && !existsSync(join(folder, 'refs/heads'))

/**
 * Git reports loose and packed objects apart, both in units of 1024 bytes: sizes of 12 and 30 give
 * 42 * 1024 = 43,008 bytes.
 */
async function sizeOf(folder: string): Promise<number> {
  const counted = (await runGit(['-C', folder, 'count-objects', '-v'])).toString()
  const [loose = 0, packed = 0] = [/^size: (\d+)/m, /^size-pack: (\d+)/m].map(pattern =>
    Number(pattern.exec(counted)?.[1]),
  )
  return (loose + packed) * 1024
}

async function listProjects(call: Call, projects: readonly GitLabProject[]) {
  const { query } = call
  const field = query.get('order_by') === 'last_activity_at' ? 'lastActivityAt' : 'id'
  // Projects with the same time are ordered by id, so that pages don't depend on the order of the
  // input. The reversal below turns this round too: newest first also means the highest id first.
  const ascending = projects.toSorted((a, b) =>
    a[field] < b[field] ? -1 : a[field] > b[field] ? 1 : a.id - b.id,
  )
  const page = listPage(call, query.get('sort') === 'asc' ? ascending : ascending.reverse(), project =>
    projectReply(call, project),
  )
  // The replies are promises up to here, because a size may have to be measured. They have to be
  // settled before the body can be written; the rest of the page stays as it is.
  return { ...page, body: await Promise.all(page.body as Promise<object>[]) }
}

/**
 * Any access at all opens a private project, while level 0 hides it.
 */
const seenBy = ({ site, caller }: Call) =>
  site.projects.filter(project => project.visibility !== 'private' || accessOf(caller, project))

export const projectRoutes: Routes = {
  'GET /api/v4/projects': call => {
    const isMembership = call.query.get('membership') === 'true'
    // Membership means nothing without an account, so this has to fail before the list is made.
    if (isMembership) needCaller(call)
    return listProjects(
      call,
      seenBy(call).filter(project => !isMembership || accessOf(call.caller, project)),
    )
  },

  'GET /api/v4/groups/{group}/projects': call => {
    const group = call.params.group!.toLowerCase()
    // The slash keeps similar names apart: "shop" has "shop/app" and "shop/web/app", but not
    // "shopping/app". Both sides are in lower case, so the spelling of the group doesn't matter.
    const isWithin = ({ path }: GitLabProject) => path.toLowerCase().startsWith(`${group}/`)
    return listProjects(call, seenBy(call).filter(isWithin))
  },

  /** The projects in the account's own name space. */
  'GET /api/v4/users/{user}/projects': call => {
    // Accepts the id or the exact username. Someone unknown gets an empty list, not a 404.
    const owner = call.site.users.find(({ id, username }) =>
      [String(id), username].includes(call.params.user!),
    )
    return listProjects(
      call,
      seenBy(call).filter(({ path }) => owner && path.startsWith(`${owner.username}/`)),
    )
  },

  'GET /api/v4/projects/{project}': async call => ({ body: await projectReply(call, needProject(call)) }),
}
