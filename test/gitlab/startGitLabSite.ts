import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import {
  Interceptions,
  isMatch,
  type Matcher,
  type Reaction,
  type Reply,
} from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { sendReply } from '../support/site/sendReply'
import { findCaller, readToken } from './callers'
import { repositoryFolder } from './findProject'
import { findRoute } from './routes'
import type { AskedRequest, Site, SiteSettings } from './site'
import type { GitLabData, GitLabProject, GitLabUser } from './siteData'
import { smallSite } from './smallSite'
import { type NewCommit, writeCommits } from './writeCommits'

export interface GitLabSite extends Site {
  /** The first account and its token: what a connection to this site signs in with. */
  readonly account: GitLabUser & { token: string }
  /** Every request so far, those of git among them, in the order of arrival. */
  requests: AskedRequest[]
  asked(matcher: Matcher<AskedRequest>): AskedRequest[]
  /** Answers matching requests in another way, the next `times` of them. Returns how to take it back. */
  on(
    matcher: Matcher<AskedRequest>,
    reaction: Reaction<AskedRequest, Promise<Reply>>,
    times?: number,
  ): () => void
  /** Keeps matching requests waiting. `arrived` settles with the first. */
  hold(matcher: Matcher<AskedRequest>): { arrived: Promise<AskedRequest>; release(): void }
  /** Adds a project beside those of the data, with an empty repository. */
  addProject(values?: Partial<GitLabProject>): GitLabProject
  /** Adds commits to a project's repository, the first project's when none is named. Answers their names. */
  push(commits: NewCommit | NewCommit[], project?: GitLabProject): Promise<string[]>
  stop(): Promise<void>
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
  const interceptions = new Interceptions<AskedRequest, Promise<Reply>>()
  const site: GitLabSite = {
    ...smallSite(),
    ...data,
    url: '',
    folder: await mkdtemp(join(tmpdir(), 'quartzmill-gitlab-')),
    settings: { memberCallsPerMinute: 60, ...settings },
    bearerTokens: new Map(),
    now,
    get account() {
      const [{ token = '', ...account }] = this.users as [GitLabUser]
      return { ...account, token }
    },
    requests: [],
    asked: matcher => site.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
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
    async stop() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
      await rm(site.folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }

  async function answer(
    asked: AskedRequest,
    request: IncomingMessage,
    query: URLSearchParams,
    body: Buffer,
  ): Promise<Reply> {
    try {
      const { method, path, token } = asked
      const caller = findCaller(site, token, path)
      const { handler, params } = findRoute(method, path)
      return await handler({ site, caller, method, path, params, query, headers: request.headers, body })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      asked.refused = error.message
      return { status: error.status, body: error.body, headers: error.headers }
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname: path, searchParams } = new URL(request.url ?? '/', site.url)
    const asked: AskedRequest = {
      method: request.method ?? 'GET',
      path,
      query: Object.fromEntries(searchParams),
      token: readToken(request.headers),
    }
    site.requests.push(asked)
    const body = await buffer(request)
    const reply = await interceptions.reply(asked, () => answer(asked, request, searchParams, body))
    if (reply === 'break') response.destroy()
    if (reply === 'break' || response.destroyed) return
    response.setHeader('date', new Date(site.now()).toUTCString())
    sendReply(response, reply)
    asked.status = reply.status ?? 200
  }

  const server = createServer((request, response) => {
    handle(request, response).catch(error => {
      if (!response.destroyed)
        sendReply(response, { status: 500, body: { message: String(error?.stack ?? error) } })
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, 'localhost', resolve)
  })
  site.url = `http://localhost:${(server.address() as AddressInfo).port}`
  return site
}
