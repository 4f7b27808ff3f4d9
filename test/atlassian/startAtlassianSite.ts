import type { Reply } from '../support/site/interceptions'
import { Refusal } from '../support/site/Refusal'
import { type ReceivedRequest, type ServedSite, serveSite } from '../support/site/serveSite'
import { addIssue } from './addIssue'
import { readCaller } from './callers'
import { passEdge } from './edge'
import { limitRate } from './rateLimit'
import { findRoute } from './routes'
import type { AskedRequest, Site, SiteSettings } from './site'
import type { SiteData, SiteIssue, SiteUser } from './siteData'
import { smallSite } from './smallSite'

export interface AtlassianSite extends Site, ServedSite<AskedRequest> {
  /** The first account and its token: what a connection to this site signs in with. */
  readonly account: SiteUser
  addIssue(values?: Partial<SiteIssue>): SiteIssue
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
  cloudId: 'site-1',
  jiraSoftware: true,
}

/**
 * A Jira and Confluence Cloud site on this machine. It holds its data, answers from it as the real one would and
 * takes writes. Everything on the returned object may be changed at any time.
 */
export async function startAtlassianSite(options: SiteOptions = {}): Promise<AtlassianSite> {
  const { settings, now = () => Date.now(), ...data } = options
  let lastId = 5_000_000
  const service = { note, answer }
  const site: AtlassianSite = await serveSite<AtlassianSite, AskedRequest>(service, {
    ...smallSite(),
    ...data,
    settings: { ...SETTINGS, ...settings },
    bearerTokens: new Map(),
    now,
    newId: () => String(++lastId),
    get account() {
      return this.users[0]!
    },
    addIssue: (values = {}) => addIssue(site, values),
  })
  const countRequest = limitRate(site)

  function answer(asked: AskedRequest, { search: query, headers }: ReceivedRequest): Reply {
    const { method, path, body } = asked
    const said = countRequest()
    try {
      passEdge(site, asked)
      const { caller, failed } = readCaller(site, headers, asked)
      said['x-seraph-loginreason'] = failed ? 'AUTHENTICATED_FAILED' : 'OK'
      const { handler, params } = findRoute(method, path)
      const reply = handler({ site, caller, params, query, body })
      return { ...reply, headers: { ...said, ...reply.headers } }
    } catch (error) {
      if (error instanceof Refusal) Object.assign(error.headers, said)
      throw error
    }
  }

  return site
}

function note({ method, path, query, body }: ReceivedRequest): AskedRequest {
  // Leases and tokens with scopes reach the site through a gateway, under an address that names the site.
  const [, gateway, own = path] = /^\/ex\/(?:jira|confluence)\/([^/]+)(.*)$/.exec(path) ?? []
  const sent = body.length ? JSON.parse(body.toString()) : {}
  return { method, path: own, query, body: sent, ...(gateway && { gateway }) }
}
