import type { ConnectionSummary } from '../../shared/connections'
import { findProvider } from '../../shared/providers'
import { removeMirrors } from '../gitlab/removeMirrors'
import { logMain, summarizeError } from '../log'
import { moveConnectionReferences } from '../store/connections/connectionReferences'
import { storeSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace, removeConnectionFromDb } from '../store/connections/connections'
import { getDb, inTransaction } from '../store/database'
import { deleteSyncFreshnessForProvider } from '../store/sync/syncFreshness'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'
import { getWorkspaceFromDb } from '../store/workspaces/workspaces'
import { listConnections, upsertConnection } from './connectionList'
import { broadcastSyncStatus } from './sync/broadcastSyncStatus'

/**
 * Gives the active workspace a connection that was just tested, with its secret. An earlier one of the same provider
 * goes with everything that is mirrored under it; the next sync mirrors afresh.
 */
export async function replaceConnection(
  tested: ConnectionSummary,
  secretName: string,
  secret: string,
): Promise<ConnectionSummary> {
  const earlier = findConnectionForActiveWorkspace(tested.providerId)
  const connection = inTransaction(() => {
    // It may have been deleted during the test.
    if (!getWorkspaceFromDb(getActiveWorkspaceId(), getDb())) throw new Error('Workspace not found.')
    // First of all: a key store that refuses must not cost the connection that works.
    storeSecret(tested.id, secretName, secret)
    if (earlier) removeConnectionFromDb(earlier.id)
    const saved = upsertConnection(tested)
    forgetFreshness(saved)
    if (earlier && isSameSite(earlier, saved))
      moveConnectionReferences(saved.quartzmillWorkspaceId, earlier.id, saved.id)
    return saved
  })
  broadcastSyncStatus(connection.quartzmillWorkspaceId)
  if (earlier) await dropMirrors(earlier)
  return connection
}

/** Answers the connections that are left. */
export async function disconnectProvider(providerId: string): Promise<ConnectionSummary[]> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (connection) await removeConnection(connection)
  return listConnections()
}

async function removeConnection(connection: ConnectionSummary): Promise<void> {
  inTransaction(() => {
    removeConnectionFromDb(connection.id)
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

function isSameSite(one: ConnectionSummary, other: ConnectionSummary): boolean {
  const origin = originOf(one)
  return origin !== undefined && origin === originOf(other)
}

/** An imported connection may have anything for an address. */
function originOf({ baseUrl = '' }: ConnectionSummary): string | undefined {
  return URL.canParse(baseUrl) ? new URL(baseUrl).origin : undefined
}
