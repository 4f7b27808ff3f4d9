import { Refusal } from '../support/site/Refusal'
import { jiraRefusal } from './refusal'
import type { AskedRequest, Routes, Site } from './site'
import type { SiteUser } from './siteData'

/** What a request meets before the site answers it, whoever asks. */
export function passEdge({ settings }: Site, { path, gateway }: AskedRequest): void {
  const { movedTo, jiraSoftware } = settings
  if (movedTo && !gateway)
    throw new Refusal(302, '', 'the site has another name', { location: movedTo + path })
  if (!jiraSoftware && /^\/rest\/(agile|software)\//.test(path))
    throw jiraRefusal(403, 'You do not have permission to use Jira Software.')
}

/** The scope that a request needs: that of the first line which fits. */
const SCOPES: [RegExp, string][] = [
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
  const needed = SCOPES.find(([line]) => line.test(`${method} ${path}`))?.[1]
  if (scopes && needed && !scopes.includes(needed))
    throw new Refusal(401, { code: 401, message: 'Unauthorized; scope does not match' }, `needs ${needed}`)
}

export const edgeRoutes: Routes = {
  /** For anybody. */
  'GET /_edge/tenant_info': ({ site }) => ({ body: { cloudId: site.settings.cloudId } }),
}
