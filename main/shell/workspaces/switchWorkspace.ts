import { getAppPreferencesFromDb, saveAppPreferencesToDb } from '../../store/workspaces/preferences'
import { peekActiveWorkspaceId, setActiveWorkspaceId } from '../../store/workspaces/workspaceContext'
import { cancelWorkspaceSyncs } from '../../sync/syncRegistry'

/** Makes a workspace the active one, now and after the next start. Syncs of the one before it are cancelled. */
export function switchWorkspace(workspaceId: string): void {
  const before = peekActiveWorkspaceId()
  if (before !== workspaceId) {
    saveAppPreferencesToDb({ ...getAppPreferencesFromDb(), lastActiveWorkspaceId: workspaceId })
    if (before) cancelWorkspaceSyncs(before)
  }
  setActiveWorkspaceId(workspaceId)
}
