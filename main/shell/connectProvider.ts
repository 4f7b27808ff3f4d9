import type { ConnectionSummary } from '../../shared/connections'
import { findProvider } from '../../shared/providers'
import { removeMirrors } from '../gitlab/removeMirrors'
import { noteAccess } from '../http/refusedAccess'
import { logMain, summarizeError } from '../log'
import { moveConnectionReferences } from '../store/connections/connectionReferences'
import { storeSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace, removeConnectionFromDb } from '../store/connections/connections'
import {
  rememberFormerConnection,
  siteOf,
  takeFormerConnection,
} from '../store/connections/formerConnections'
import { getDb, inTransaction } from '../store/database'
import { deleteSyncFreshnessForProvider } from '../store/sync/syncFreshness'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'
import { getWorkspaceFromDb } from '../store/workspaces/workspaces'
import { listConnections, upsertConnection } from './connectionList'
import { broadcastSyncStatus } from './sync/broadcastSyncStatus'

/**
 * Gives the active workspace a connection that was just tested, with its secret. Where it has that very account
 * already, only the secret is new. Any other connection to the provider goes with everything that is mirrored under it;
 * the next sync mirrors afresh.
 */
export async function replaceConnection(
  tested: ConnectionSummary,
  secretName: string,
  secret: string,
): Promise<ConnectionSummary> {
  const earlier = findConnectionForActiveWorkspace(tested.providerId)
  const isRenewed = earlier !== undefined && isSameAccount(earlier, tested)
  const { formerId, ...connection } = inTransaction(() => {
    // It may have been deleted during the test.
    if (!getWorkspaceFromDb(getActiveWorkspaceId(), getDb())) throw new Error('Workspace not found.')
    const { id, lastSyncedAt } = isRenewed ? earlier : tested
    // First of all: a key store that refuses must not cost the connection that works.
    storeSecret(id, secretName, secret)
    if (earlier && !isRenewed) forgetConnection(earlier)
    const saved = upsertConnection({ ...tested, id, lastSyncedAt })
    forgetFreshness(saved)
    const formerId = takeFormerConnection(saved)
    if (formerId) moveConnectionReferences(saved.quartzmillWorkspaceId, formerId, id)
    return { ...saved, formerId }
  })
  noteAccess(connection, connection.providerId, 200)
  broadcastSyncStatus(connection.quartzmillWorkspaceId)
  if (earlier && !isRenewed) await dropMirrors(earlier)
  return formerId ? { ...connection, formerId } : connection
}

function forgetConnection(connection: ConnectionSummary): void {
  removeConnectionFromDb(connection.id)
  rememberFormerConnection(connection)
}

/** Answers the connections that are left. */
export async function disconnectProvider(providerId: string): Promise<ConnectionSummary[]> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (connection) await removeConnection(connection)
  return listConnections()
}

async function removeConnection(connection: ConnectionSummary): Promise<void> {
  inTransaction(() => {
    forgetConnection(connection)
    forgetFreshness(connection)
  })
  broadcastSyncStatus(connection.quartzmillWorkspaceId)
  await dropMirrors(connection)
}

/** A warning about the earlier connection would stay for good. */
function forgetFreshness({ quartzmillWorkspaceId, providerId }: ConnectionSummary): void {
  for (const synced of findProvider(providerId)?.syncs ?? [])
    deleteSyncFreshnessForProvider(quartzmillWorkspaceId, synced)
}

async function dropMirrors({ id }: ConnectionSummary): Promise<void> {
  try {
    await removeMirrors(id)
  } catch (error) {
    logMain('warn', 'gitlab.mirrors', 'Mirrors of a removed connection are still on disk', {
      error: summarizeError(error),
    })
  }
}

/** GitLab's accounts have a number, Jira's are known here by their address. */
function isSameAccount(one: ConnectionSummary, other: ConnectionSummary): boolean {
  const site = siteOf(one)
  const accountOf = ({ providerId, atlassianSiteId, accountEmail }: ConnectionSummary) =>
    providerId === 'gitlab' ? atlassianSiteId : accountEmail?.toLowerCase()
  return one.authMode !== 'cloud' && !!site && site === siteOf(other) && accountOf(one) === accountOf(other)
}
