/*
 * Builds the connections through which a cloud workspace reads from the test sites. Each one
 * carries a lend function that closes over its site: it enters a new token there for the site's
 * account, and answers with the addresses to use it at.
 */
import { randomUUID } from 'node:crypto'
import type { AtlassianSite } from '../atlassian/startAtlassianSite'
import type { GitLabSite } from '../gitlab/startGitLabSite'
import type { CloudConnection } from './cloud'

function connection(
  values: Pick<CloudConnection, 'workspaceId' | 'capability' | 'displayName' | 'lend'>,
  providerId: string,
  resource: { externalId: string; resourceType: string; url: string },
): CloudConnection {
  const { displayName } = values
  const grant = { providerId, status: 'active' }
  // Connection and resource get ids of their own, but share the display name. Both and the grant
  // start as active, which a lease asks of the grant.
  return {
    id: randomUUID(),
    status: 'active',
    selected: true,
    ...values,
    resource: { id: randomUUID(), displayName, status: 'active', grant, ...resource },
  }
}

export function jiraConnections(workspaceId: string, site: AtlassianSite): CloudConnection[] {
  // The port tells sites on one machine apart: port 4100 gives site-4100.
  const externalId = `site-${new URL(site.url).port}`
  // One site gives two connections, each with its own capability and API path.
  return ['jira', 'confluence'].map(service => {
    const lend = (token: string) => {
      site.bearerTokens.set(token, site.account.accountId)
      return { apiBase: `${site.url}/ex/${service}/${externalId}`, webBase: site.url }
    }
    const resource = { externalId, resourceType: 'atlassian-site', url: site.url }
    const values = { workspaceId, capability: `${service}-read`, displayName: 'Kestrel Harbour', lend }
    return connection(values, 'atlassian', resource)
  })
}

export function gitlabConnection(workspaceId: string, site: GitLabSite): CloudConnection {
  const lend = (token: string) => {
    site.bearerTokens.set(token, site.account.id)
    return { apiBase: `${site.url}/api/v4`, webBase: site.url }
  }
  // The account has connected the group in which all projects lie.
  const externalId = site.projects[0]!.path.split('/')[0]!
  // Needs a site with at least one project; a first path of bench/project-0 gives the group bench.
  const resource = { externalId, resourceType: 'gitlab-group', url: `${site.url}/${externalId}` }
  return connection(
    { workspaceId, capability: 'gitlab-read', displayName: externalId, lend },
    'gitlab',
    resource,
  )
}
