import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import {
  Interceptions,
  isMatch,
  type Matcher,
  type Reaction,
  type Reply,
} from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { sendReply } from '../support/site/sendReply'
import { addIssue } from './addIssue'
import { readCaller } from './callers'
import { limitRate } from './rateLimit'
import { findRoute } from './routes'
import type { AskedRequest, Site, SiteSettings } from './site'
import type { SiteData, SiteIssue, SiteUser } from './siteData'
import { smallSite } from './smallSite'

export interface AtlassianSite extends Site {
  /** The first account and its token: what a connection to this site signs in with. */
  readonly account: SiteUser
  /** Every request so far, in the order of arrival. */
  requests: AskedRequest[]
  asked(matcher: Matcher<AskedRequest>): AskedRequest[]
  /** Answers matching requests in another way, the next `times` of them. Returns how to take it back. */
  on(matcher: Matcher<AskedRequest>, reaction: Reaction<AskedRequest>, times?: number): () => void
  /** Keeps matching requests waiting. `arrived` settles with the first. */
  hold(matcher: Matcher<AskedRequest>): { arrived: Promise<AskedRequest>; release(): void }
  addIssue(values?: Partial<SiteIssue>): SiteIssue
  stop(): Promise<void>
}

export interface SiteOptions extends Partial<SiteData> {
  settings?: Partial<SiteSettings>
  now?: () => number
}

const SETTINGS: SiteSettings = {
  sprintFieldId: 'customfield_10020',
  storyPointsFieldId: 'customfield_10016',
  agileIssueLists: true,
  bulkChangelog: true,
  forgets: 0,
}

async function readBody(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  return Buffer.concat(parts).toString()
}

/**
 * A Jira and Confluence Cloud site on this machine. It holds its data, answers from it as the real one would and
 * takes writes. Everything on the returned object may be changed at any time.
 */
export async function startAtlassianSite(options: SiteOptions = {}): Promise<AtlassianSite> {
  const { settings, now = () => Date.now(), ...data } = options
  const interceptions = new Interceptions<AskedRequest>()
  let lastId = 5_000_000

  const site: AtlassianSite = {
    ...smallSite(),
    ...data,
    url: '',
    settings: { ...SETTINGS, ...settings },
    bearerTokens: new Map(),
    now,
    newId: () => String(++lastId),
    get account() {
      return this.users[0]!
    },
    requests: [],
    asked: matcher => site.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
    addIssue: (values = {}) => addIssue(site, values),
    async stop() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await closed
    },
  }
  const countRequest = limitRate(site)

  function answer(asked: AskedRequest, request: IncomingMessage, query: URLSearchParams): Reply {
    let headers: Record<string, string> = {}
    try {
      headers = countRequest()
      const { caller, failed } = readCaller(site, request.headers)
      headers['x-seraph-loginreason'] = failed ? 'AUTHENTICATED_FAILED' : 'OK'
      const { handler, params } = findRoute(asked.method, asked.path)
      const reply = handler({ site, caller, params, query, body: asked.body })
      return { ...reply, headers: { ...headers, ...reply.headers } }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      asked.refused = error.message
      return { status: error.status, body: error.body, headers: { ...headers, ...error.headers } }
    }
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? '/', site.url)
    // A lease reaches the site through a gateway, under an address that names the site.
    const path = url.pathname.replace(/^\/ex\/(jira|confluence)\/[^/]+/, '')
    const text = await readBody(request)
    const query = Object.fromEntries(url.searchParams)
    const asked: AskedRequest = {
      method: request.method ?? 'GET',
      path,
      query,
      body: text ? JSON.parse(text) : {},
    }
    site.requests.push(asked)
    const reply = await interceptions.reply(asked, () => answer(asked, request, url.searchParams))
    if (reply === 'break') response.destroy()
    if (reply === 'break' || response.destroyed) return
    response.setHeader('date', new Date(site.now()).toUTCString())
    sendReply(response, reply)
    asked.status = reply.status ?? 200
  }

  const server = createServer((request, response) => {
    handle(request, response).catch(error => {
      if (response.destroyed) return
      sendReply(response, {
        status: 500,
        body: { errorMessages: [String(error?.stack ?? error)], errors: {} },
      })
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, 'localhost', resolve)
  })
  site.url = `http://localhost:${(server.address() as AddressInfo).port}`
  return site
}
