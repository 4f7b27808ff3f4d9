import { MAX_LISTED_PROJECTS } from '../../../shared/gitlab/gitlabProjects'
import { currentAccess, type Site } from '../../http/accessSource'
import type { ProviderReadAccess } from '../../http/providerAccess'
import { utcTime } from '../../http/utcTime'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import type { GitLabUser } from '../../store/gitlab/gitlabUsers'
import { gitlabProjectId, gitlabUserId } from '../../store/gitlab/recordIds'
import { gitlabRequest } from '../gitlabRequest'

const PROJECTS_PAGE_SIZE = 50
const MAX_PROJECT_PAGES = MAX_LISTED_PROJECTS / PROJECTS_PAGE_SIZE

interface ProjectReply {
  id: number
  path_with_namespace: string
  name: string
  web_url: string
  /** Absent for guests, who aren't told the statistics either. */
  default_branch?: string | null
  visibility?: string
  http_url_to_repo?: string
  last_activity_at?: string
  statistics?: { repository_size?: number }
  empty_repo?: boolean
}

export function mapGitLabProject(connectionId: string, project: ProjectReply): GitLabProjectRecord {
  const externalId = String(project.id)
  return {
    id: gitlabProjectId(connectionId, externalId),
    source: { providerId: 'gitlab', externalId, url: project.web_url },
    pathWithNamespace: project.path_with_namespace,
    name: project.name,
    webUrl: project.web_url,
    defaultBranch: project.default_branch ?? undefined,
    visibility: project.visibility,
    cloneUrlHttps: project.http_url_to_repo,
    lastActivityAt: utcTime(project.last_activity_at),
    repositorySizeBytes: project.statistics?.repository_size,
    selected: false,
    mirrorStatus: 'none',
    isEmpty: project.empty_repo,
  }
}

/** The projects that the access is a member of, most recently active first. */
export async function listGitLabProjects(site: Site): Promise<GitLabProjectRecord[]> {
  const projects: GitLabProjectRecord[] = []
  for (let page = 1; page <= MAX_PROJECT_PAGES; page += 1) {
    const listed = await listGitLabProjectPage(site, page)
    projects.push(...listed)
    if (listed.length < PROJECTS_PAGE_SIZE) break
  }
  return projects
}

export async function listGitLabProjectPage(site: Site, page: number): Promise<GitLabProjectRecord[]> {
  const { path, ...filter } = projectsOf(await currentAccess(site.access))
  const replies = await gitlabRequest<ProjectReply[]>(site, path, {
    ...filter,
    statistics: 'true',
    order_by: 'last_activity_at',
    sort: 'desc',
    per_page: PROJECTS_PAGE_SIZE,
    page,
  })
  return replies.map(reply => mapGitLabProject(site.connection.id, reply))
}

/** The project as GitLab has it now. */
export async function getGitLabProject(
  site: Site,
  project: GitLabProjectRecord,
): Promise<GitLabProjectRecord> {
  const reply = await gitlabRequest<ProjectReply>(site, projectPath(project), { statistics: 'true' })
  return mapGitLabProject(site.connection.id, reply)
}

/** Where an access finds its projects: a lease may be given for one group, or for one person. */
function projectsOf(access: ProviderReadAccess): { path: string } & Record<string, string> {
  const resource = typeof access === 'object' && access.mode === 'bearer' ? access.resource : undefined
  if (!resource) return { path: '/projects', membership: 'true' }
  const owner = encodeURIComponent(resource.externalId)
  if (resource.resourceType !== 'gitlab-group') return { path: `/users/${owner}/projects` }
  return { path: `/groups/${owner}/projects`, include_subgroups: 'true', with_shared: 'false' }
}

/** Where a project is found: by its number, which stays when it moves; its old path answers with a redirect. */
export function projectPath({ source, pathWithNamespace }: GitLabProjectRecord): string {
  const externalId = source.externalId.trim()
  return `/projects/${/^\d+$/.test(externalId) ? externalId : encodeURIComponent(pathWithNamespace)}`
}

interface MemberReply {
  id: number
  username: string
  name?: string
  /** Absent unless an administrator asks. */
  email?: string
  avatar_url?: string | null
}

/** The first 100 members of a project, which is as many as GitLab lists on a page. */
export async function listGitLabProjectMembers(
  site: Site,
  project: GitLabProjectRecord,
): Promise<GitLabUser[]> {
  const members = await gitlabRequest<MemberReply[]>(site, `${projectPath(project)}/members/all`, {
    per_page: 100,
  })
  return members.map(({ id, username, name, email, avatar_url }) => ({
    id: gitlabUserId(site.connection.id, String(id)),
    displayName: name || username,
    username,
    email,
    avatarUrl: avatar_url ?? undefined,
    providerId: 'gitlab',
  }))
}
