import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Reply } from '../support/site/interceptions'
import { type ReceivedRequest, type ServedSite, serveSite } from '../support/site/serveSite'
import { findCaller, readToken } from './callers'
import { repositoryFolder } from './findProject'
import { findRoute } from './routes'
import type { AskedRequest, Site, SiteSettings } from './site'
import type { GitLabData, GitLabMergeRequest, GitLabProject, GitLabUser } from './siteData'
import { smallSite } from './smallSite'
import { squashMergeRequest } from './squashMergeRequest'
import { type NewCommit, writeCommits } from './writeCommits'

export interface GitLabSite extends Site, ServedSite<AskedRequest, Promise<Reply>> {
  /** The first account and its token: what a connection to this site signs in with. */
  readonly account: GitLabUser & { token: string }
  /** Adds a project beside those of the data, with an empty repository. */
  addProject(values?: Partial<GitLabProject>): GitLabProject
  /** Adds commits to a project's repository, the first project's when none is named. Answers their names. */
  push(commits: NewCommit | NewCommit[], project?: GitLabProject): Promise<string[]>
  /** Merges a request of the first project as one commit. */
  squash(request: GitLabMergeRequest): Promise<void>
}

export interface SiteOptions extends Partial<GitLabData> {
  settings?: Partial<SiteSettings>
  now?: () => number
}

const HOUR = 3_600_000

/**
 * A GitLab on this machine. It holds its data and real repositories, answers from them as the real one would, and
 * lets git clone and fetch. Everything on the returned object may be changed at any time.
 */
export async function startGitLabSite(options: SiteOptions = {}): Promise<GitLabSite> {
  const { settings, now = () => Date.now(), ...data } = options
  const service = { note, answer }
  const site: GitLabSite = await serveSite<GitLabSite, AskedRequest, Promise<Reply>>(service, {
    ...smallSite(),
    ...data,
    folder: await mkdtemp(join(tmpdir(), 'quartzmill-gitlab-')),
    settings: { memberCallsPerMinute: 60, ...settings },
    bearerTokens: new Map(),
    now,
    get account() {
      const [{ token = '', ...account }] = this.users as [GitLabUser]
      return { ...account, token }
    },
    addProject(values) {
      const id = Math.max(40, ...site.projects.map(known => known.id)) + 1
      const [small] = smallSite().projects as [GitLabProject]
      const project = { ...small, id, path: `quartz/project-${id}`, name: `Project ${id}`, ...values }
      site.projects.push(project)
      return project
    },
    async push(commits, project = site.projects[0]!) {
      const pushedAt = site.now()
      const [{ name, email }] = site.users as [GitLabUser]
      const written = await writeCommits([commits].flat(), {
        folder: repositoryFolder(site, project),
        defaultBranch: project.defaultBranch,
        author: { name, email },
        now: pushedAt,
      })
      if (pushedAt - Date.parse(project.lastActivityAt) >= HOUR)
        project.lastActivityAt = new Date(pushedAt).toISOString()
      return written
    },
    squash(request) {
      const [author] = site.users as [GitLabUser]
      return squashMergeRequest(request, {
        folder: repositoryFolder(site, site.projects[0]!),
        author,
        now: site.now(),
      })
    },
  })

  async function answer(
    { method, path, token }: AskedRequest,
    { search, headers, body }: ReceivedRequest,
  ): Promise<Reply> {
    const caller = findCaller(site, token, path)
    const { handler, params } = findRoute(method, path)
    return handler({ site, caller, method, path, params, query: search, headers, body })
  }

  const close = site.stop
  site.stop = async () => {
    await close()
    await rm(site.folder, { recursive: true, force: true, maxRetries: 5 })
  }
  return site
}

function note({ method, path, query, headers }: ReceivedRequest): AskedRequest {
  return { method, path, query, token: readToken(headers) }
}
