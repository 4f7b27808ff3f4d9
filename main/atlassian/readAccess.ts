import type { ConnectionSummary } from '../../shared/connections/connections'
import type { Site } from '../http/accessSource'
import { leaseAccess } from '../http/leaseAccess'
import type { ProviderReadAccess, ReadCapability, ScopedToken } from '../http/providerAccess'
import { awaitSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'

/** What a connection to Jira signs in with, to read Jira or Confluence, which has no connection of its own. */
export async function resolveAtlassianReadAccess(
  connection: ConnectionSummary,
  capability: Exclude<ReadCapability, 'gitlab-read'>,
): Promise<ProviderReadAccess> {
  if (connection.authMode === 'cloud') return leaseAccess(connection.quartzmillWorkspaceId, capability)
  const token = await readApiToken(connection)
  if (!token) throw new Error('Jira credentials are missing. Reconnect Jira and try again.')
  return token
}

/** The token of a connection that the user has made here, and not in the cloud account. */
export async function readApiToken({ id }: ConnectionSummary): Promise<string | ScopedToken | undefined> {
  const apiToken = await awaitSecret(id, 'apiToken')
  const cloudId = apiToken && (await awaitSecret(id, 'cloudId'))
  return cloudId ? scopedToken(apiToken, cloudId) : apiToken
}

export function scopedToken(apiToken: string, cloudId: string): ScopedToken {
  const apiBase = `https://api.atlassian.com/ex/jira/${encodeURIComponent(cloudId)}`
  return { mode: 'basic', accessToken: apiToken, apiBase, capability: 'jira-read' }
}

/** The site of a connection. What it signs in with is looked up before each request. */
export function atlassianSite(
  connection: ConnectionSummary,
  capability: Exclude<ReadCapability, 'gitlab-read'>,
): Site {
  return { connection, access: () => resolveAtlassianReadAccess(connection, capability) }
}

/** Fails with `connectedMessage` unless the active workspace is connected to Jira. */
export function requireConnectedJira(connectedMessage: string): ConnectionSummary {
  const connection = findConnectionForActiveWorkspace('jira')
  if (connection?.status !== 'connected') throw new Error(connectedMessage)
  return connection
}

export async function requireConnectedJiraRead(connectedMessage: string): Promise<Site> {
  const connection = requireConnectedJira(connectedMessage)
  return { connection, access: await resolveAtlassianReadAccess(connection, 'jira-read') }
}
