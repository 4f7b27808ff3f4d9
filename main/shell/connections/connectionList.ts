/*
 * Puts together the list of connections from the rows of the active workspace and the providers
 * that have no row, and saves single connections. Whether access is lost and whether secrets last
 * only for the session is worked out anew on each call, from state kept elsewhere. Confluence
 * without a row of its own borrows from a connected Jira.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { providers } from '../../../shared/connections/providers'
import { hasSessionSecrets } from '../../store/connections/connectionSecrets'
import { listConnectionsFromDb, upsertConnectionToDb } from '../../store/connections/connections'
import { latestSyncMetadataTime } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { hasLostAccess } from './hasLostAccess'

/** The active workspace's connections, and a placeholder for each provider that it has none of. */
export function listConnections(): ConnectionSummary[] {
  // Spreading `false` adds nothing, so a mark that doesn't apply is absent rather than false.
  const saved = listConnectionsFromDb(getActiveWorkspaceId()).map(connection => ({
    ...connection,
    ...(hasLostAccess(connection) && { accessLost: true }),
    ...(hasSessionSecrets(connection.id) && { isForSession: true }),
  }))
  // Looked up among the marked connections, so that a Jira token that no longer works shows on
  // Confluence too.
  const jira = saved.find(({ providerId, status }) => providerId === 'jira' && status === 'connected')
  const placeholders = providers
    .filter(({ id }) => !saved.some(({ providerId }) => providerId === id))
    .map(({ id, name }) =>
      id === 'confluence' && jira ? confluenceOfJira(jira, name) : disconnectedPlaceholder(id, name),
    )
  return [...saved, ...placeholders]
}

/** Confluence is reached with the Jira connection's site and token. */
function confluenceOfJira(jira: ConnectionSummary, displayName: string): ConnectionSummary {
  const { quartzmillWorkspaceId, atlassianSiteId, baseUrl, accountEmail, status, accessLost } = jira
  const shared = { quartzmillWorkspaceId, atlassianSiteId, baseUrl, accountEmail, status, accessLost }
  // The pages are synced under the Jira connection's id, so their time is looked up by that and
  // not by the derived `confluence-` id.
  const lastSyncedAt = latestSyncMetadataTime(jira.id, syncScopes.pages)
  return { ...shared, id: `confluence-${jira.id}`, providerId: 'confluence', displayName, lastSyncedAt }
}

function disconnectedPlaceholder(providerId: string, displayName: string): ConnectionSummary {
  return {
    id: `${providerId}-placeholder`,
    quartzmillWorkspaceId: getActiveWorkspaceId(),
    providerId,
    displayName,
    status: 'disconnected',
  }
}

/** A connection that names no workspace becomes the active one's. */
export function upsertConnection(connection: ConnectionSummary): ConnectionSummary {
  return upsertConnectionToDb(attachQuartzMillWorkspace(connection))
}

function attachQuartzMillWorkspace(connection: ConnectionSummary): ConnectionSummary {
  // With `||`, an empty workspace id is replaced as well as an absent one.
  return {
    ...connection,
    quartzmillWorkspaceId: connection.quartzmillWorkspaceId || getActiveWorkspaceId(),
  }
}
