/*
 * Starts a test site and builds the connection and the credentials that tests reach it with.
 * `connectTestSite` leaves the store alone, while `connectTestWorkspace` adds the connection and
 * its token to it, and so needs an open test store.
 */
import { randomUUID } from 'node:crypto'
import { onTestFinished } from 'vitest'
import type { ConnectionSummary } from '../../shared/connections/connections'
import {
  type AtlassianSite,
  type SiteOptions,
  startAtlassianSite,
} from '../../test/atlassian/startAtlassianSite'
import type { Site } from '../http/accessSource'
import type { CloudProviderAccess, ReadCapability } from '../http/providerAccess'
import { storeSecret } from '../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../store/connections/connections'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'

export interface ConnectedSite {
  site: AtlassianSite
  connection: ConnectionSummary
  /** What the connection signs in with. */
  apiToken: string
  /** The site as the clients take it. */
  jira: Site
  /**
   * Gives access by bearer token through the site's `/ex/` paths, in place of the API token.
   */
  lease(capability: ReadCapability): CloudProviderAccess
}

/** A site that ends with the test, and a new connection to it. */
export async function connectTestSite(options?: SiteOptions): Promise<ConnectedSite> {
  const site = await startAtlassianSite(options)
  // Registered as soon as the site is up, so that it is stopped even if a later step throws. This
  // has to happen while a test is running.
  onTestFinished(() => site.stop())
  const { accountId, email, apiToken = '' } = site.account
  const connection: ConnectionSummary = {
    id: randomUUID(),
    quartzmillWorkspaceId: 'workspace',
    providerId: 'jira',
    displayName: 'Jira - Robin',
    baseUrl: site.url,
    accountEmail: email,
    status: 'connected',
    authMode: 'local',
  }
  const lease = (capability: ReadCapability): CloudProviderAccess => {
    // The site has to know the token, and whose it is, before a request can carry it.
    site.bearerTokens.set('leased', accountId)
    // Every capability but `confluence-read` leads to the Jira path.
    const service = capability === 'confluence-read' ? 'confluence' : 'jira'
    return {
      mode: 'bearer',
      accessToken: 'leased',
      apiBase: `${site.url}/ex/${service}/site-1`,
      webBase: site.url,
      capability,
      expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
    }
  }
  return { site, connection, apiToken, jira: { connection, access: apiToken }, lease }
}

/** A new site that the active workspace of the test store is connected to. */
export async function connectTestWorkspace(options?: SiteOptions): Promise<ConnectedSite> {
  const connected = await connectTestSite(options)
  // Replaces the fixed workspace id, so that the connection belongs to the workspace that is
  // active now.
  const connection = { ...connected.connection, quartzmillWorkspaceId: getActiveWorkspaceId() }
  upsertConnectionToDb(connection)
  storeSecret(connection.id, 'apiToken', connected.apiToken)
  // `jira` needs the new connection as well, or it would keep the one with the former workspace
  // id.
  return { ...connected, connection, jira: { ...connected.jira, connection } }
}
