import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { listConnectionsFromDb } from '../../store/connections/connections'
import { getWorkspaceSyncStatus } from '../../store/sync/workspaceSyncStatus'
import { hasLostAccess } from '../connections/hasLostAccess'
import { nextCheckAt } from './autoSyncSchedule'
import { findSyncedConnection } from './checkProvider'
import { providerSyncs } from './providerSyncs'

/** What the page is told of a workspace's syncs. */
export function readSyncStatus(workspaceId: string): WorkspaceSyncStatus {
  const status = getWorkspaceSyncStatus(workspaceId)
  const nextChecks = new Map(
    providerSyncs.map(({ providerId, isResting }) => {
      const connection = findSyncedConnection(workspaceId, providerId)
      const isChecked = connection && !isResting?.(connection)
      return [providerId as string, isChecked ? nextCheckAt(workspaceId, providerId) : undefined]
    }),
  )
  return {
    ...status,
    providers: status.providers.map(row => ({ ...row, nextCheckAt: nextChecks.get(row.providerId) })),
    lostConnectionIds: listConnectionsFromDb(workspaceId)
      .filter(hasLostAccess)
      .map(({ id }) => id),
    nextCheckAt: [...nextChecks.values()].filter(time => time !== undefined).sort()[0],
  }
}
