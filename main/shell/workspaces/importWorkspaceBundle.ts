import { randomUUID } from 'node:crypto'
import { storeSecret } from '../../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { getDb, inTransaction } from '../../store/database'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { createWorkspaceInDb } from '../../store/workspaces/workspaces'
import type { WorkspaceBundle } from './workspaceBundle'
import { activateWorkspace } from './workspaces'

/** Makes a new workspace of the bundle and shows it. One that can't be stored whole leaves nothing behind. */
export function importWorkspaceBundle(bundle: WorkspaceBundle): ReturnType<typeof activateWorkspace> {
  const { name, icon } = bundle.workspace
  const { id } = inTransaction(() => {
    const workspace = createWorkspaceInDb(getDb(), name, { icon })
    saveWorkspacePreferencesToDb(workspace.id, bundle.preferences)
    importConnections(bundle, workspace.id)
    return workspace
  })
  return activateWorkspace(id)
}

function importConnections(bundle: WorkspaceBundle, quartzmillWorkspaceId: string): void {
  const isCloudManaged = bundle.version === 2 && bundle.workspace.cloudManaged
  // A workspace has one connection for each provider: the last one listed.
  const lastOfProvider = new Map(bundle.connections.map(entry => [entry.providerId, entry]))
  for (const { secrets, ...entry } of lastOfProvider.values()) {
    const id = randomUUID()
    const status = isCloudManaged ? 'disconnected' : entry.status
    upsertConnectionToDb({ ...entry, id, quartzmillWorkspaceId, status })
    for (const [secretName, secret] of Object.entries(secrets)) storeSecret(id, secretName, secret)
  }
}
