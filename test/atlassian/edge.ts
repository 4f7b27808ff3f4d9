import { Refusal } from '../support/site/Refusal'
import { jiraRefusal } from './refusal'
import type { AskedRequest, Routes, Site } from './site'
import type { SiteUser } from './siteData'

/** Turns away what the site refuses before it looks at who asks. */
export function passEdge({ settings }: Site, { path, gateway }: AskedRequest): void {
  const { movedTo, jiraSoftware } = settings
  if (movedTo && !gateway)
    throw new Refusal(302, '', 'the site has another name', { location: movedTo + path })
  if (!jiraSoftware && /^\/rest\/(agile|software)\//.test(path))
    throw jiraRefusal(403, 'You do not have permission to use Jira Software.')
}

/** The scopes that requests need. The first line that fits a request counts. */
const SCOPES: [line: RegExp, scope: string][] = [
  [/^GET .*\/(myself|user\/.*)$/, 'read:jira-user'],
  [/\/issue\/rank$/, 'write:issue:jira-software'],
  [/\/configuration$/, 'read:board-scope.admin:jira-software'],
  [/\/sprint(\/|$)/, 'read:sprint:jira-software'],
  [/ \/rest\/(agile|software)\//, 'read:board-scope:jira-software'],
  [/^(POST|PUT) (?!.*\/(search|bulkfetch))/, 'write:jira-work'],
  [/ \/rest\/api\//, 'read:jira-work'],
]

/** The gateway tells a token that isn't good for this request from one that is good for nothing by its words alone. */
export function needScope({ scopes }: SiteUser, { method, path }: AskedRequest): void {
  const [, needed] = SCOPES.find(([line]) => line.test(`${method} ${path}`)) ?? []
  if (scopes && needed && !scopes.includes(needed))
    throw new Refusal(401, { code: 401, message: 'Unauthorized; scope does not match' }, `needs ${needed}`)
}

export const edgeRoutes: Routes = {
  /** Anybody may ask for the site's id. */
  'GET /_edge/tenant_info': ({ site }) => ({ body: { cloudId: site.settings.cloudId } }),
}
