/*
 * Pairs the active workspace's GitLab connection with the access that reading from it takes, and
 * adds a stored project where one is needed. Each step builds on the one before: the connection
 * must be connected, then its access is resolved, then the project is looked up among that
 * connection's own.
 */
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { Site } from '../http/accessSource'
import { leaseAccess } from '../http/leaseAccess'
import type { ProviderReadAccess } from '../http/providerAccess'
import { awaitSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { type GitLabProjectRecord, listGitLabProjectsFromDb } from '../store/gitlab/gitlabProjects'

export async function resolveGitLabReadAccess(connection: ConnectionSummary): Promise<ProviderReadAccess> {
  // A cloud connection keeps no token here to look for: its access is leased for its workspace.
  if (connection.authMode === 'cloud') return leaseAccess(connection.quartzmillWorkspaceId, 'gitlab-read')
  const token = await awaitSecret(connection.id, 'personalAccessToken')
  if (!token) throw new Error('GitLab credentials are missing. Reconnect GitLab and try again.')
  return token
}

/** The GitLab of the active workspace. Fails with `connectedMessage` unless it is connected. */
export async function requireConnectedGitLab(
  connectedMessage = 'Connect GitLab before syncing.',
): Promise<Site> {
  const connection = findConnectionForActiveWorkspace('gitlab')
  if (connection?.status !== 'connected') throw new Error(connectedMessage)
  return { connection, access: await resolveGitLabReadAccess(connection) }
}

export interface GitLabProjectSite extends Site {
  project: GitLabProjectRecord
}

/** Finds a project of the active workspace's GitLab. Any other's site would be sent this one's token. */
export async function requireGitLabProjectContext(
  projectId: string,
  missingMessage = 'GitLab project not found.',
): Promise<GitLabProjectSite> {
  // This comes first, so a missing connection is reported as such and not with `missingMessage`.
  const site = await requireConnectedGitLab()
  // Searching only this connection's projects is what keeps out an id that belongs to another
  // GitLab.
  const project = listGitLabProjectsFromDb(site.connection.id).find(({ id }) => id === projectId)
  if (!project) throw new Error(missingMessage)
  return { ...site, project }
}
