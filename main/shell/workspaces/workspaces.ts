/*
 * Creates, changes, shows and deletes workspaces, and answers with a newly built bootstrap
 * payload, so the caller gets the state after the change. Creation and updates write to the store
 * inside a transaction. Creation then goes through the same activation as a plain switch. Deletion
 * is the long path: it checks, cancels running work, removes connections and files piece by piece,
 * and moves to the default workspace if the deleted one was active.
 */
import { defaultWorkspacePreferences } from '../../../shared/workspaces/preferences'
import {
  DEFAULT_WORKSPACE_ID,
  type WorkspaceCreateInput,
  type WorkspaceUpdateInput,
} from '../../../shared/workspaces/workspaces'
import { cancelWorkspaceTurns } from '../../assistant/turns/turnRegistry'
import { removeMirrors } from '../../gitlab/removeMirrors'
import { listConnectionsFromDb, removeConnectionFromDb } from '../../store/connections/connections'
import { getDb, inTransaction } from '../../store/database'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { deleteWorkspaceFromDb, listWorkspaceFiles } from '../../store/workspaces/deleteWorkspaceFromDb'
import {
  getWorkspacePreferencesFromDb,
  saveWorkspacePreferencesToDb,
} from '../../store/workspaces/preferences'
import { peekActiveWorkspaceId } from '../../store/workspaces/workspaceContext'
import {
  createWorkspaceInDb,
  getWorkspaceFromDb,
  listWorkspacesFromDb,
  updateWorkspaceInDb,
} from '../../store/workspaces/workspaces'
import { cancelWorkspaceSyncs } from '../../sync/syncRegistry'
import { forgetTexts } from '../connections/forgetTexts'
import { buildBootstrapPayload } from './bootstrapPayload'
import { removeFiles } from './removeFiles'
import { switchWorkspace } from './switchWorkspace'

type BootstrapPayload = ReturnType<typeof buildBootstrapPayload>

/** The new workspace is shown at once, in the colours of the one before unless others were chosen. */
export function createWorkspace({ name, icon, theme }: WorkspaceCreateInput): BootstrapPayload {
  // Must be read before the switch below, while the active workspace is still the previous one.
  const colours = theme ?? getWorkspacePreferencesFromDb(getActiveWorkspaceId()).theme
  // The row and its preferences are written in one transaction. The switch waits until both are
  // there, because activation looks the workspace up again.
  const { id } = inTransaction(() => {
    const workspace = createWorkspaceInDb(getDb(), name, { icon })
    saveWorkspacePreferencesToDb(workspace.id, {
      ...defaultWorkspacePreferences,
      ...(colours && { theme: colours }),
    })
    return workspace
  })
  return activateWorkspace(id)
}

export function updateWorkspace({ workspaceId, theme, ...patch }: WorkspaceUpdateInput): BootstrapPayload {
  inTransaction(() => {
    // A falsy result means that no such workspace exists. Throwing here comes before the theme is
    // saved, so no preferences are written for an unknown id.
    if (!updateWorkspaceInDb(getDb(), workspaceId, patch)) throw new Error('Workspace not found.')
    if (!theme) return
    const preferences = getWorkspacePreferencesFromDb(workspaceId)
    // The stored preferences are spread first, so that the theme is the one value that differs.
    saveWorkspacePreferencesToDb(workspaceId, { ...preferences, theme }, ['theme'])
  })
  return buildBootstrapPayload()
}

export function activateWorkspace(workspaceId: string): BootstrapPayload {
  // Checked before the switch, so an unknown id leaves the active workspace as it is.
  if (!getWorkspaceFromDb(workspaceId, getDb())) throw new Error('Workspace not found.')
  switchWorkspace(workspaceId)
  return buildBootstrapPayload()
}

/**
 * Files go before the rows that name them, and the workspace's own row goes last: a deletion that broke off can be
 * repeated.
 */
export async function deleteWorkspace(workspaceId: string): Promise<BootstrapPayload> {
  // These three checks come before anything is cancelled or removed, so a rejected deletion has no
  // effect.
  if (workspaceId === DEFAULT_WORKSPACE_ID) throw new Error('The default workspace cannot be deleted.')
  const workspaces = listWorkspacesFromDb(getDb())
  if (workspaces.length <= 1) throw new Error('At least one workspace must remain.')
  if (!workspaces.some(({ id }) => id === workspaceId)) throw new Error('Workspace not found.')
  cancelWorkspaceSyncs(workspaceId)
  cancelWorkspaceTurns(workspaceId)
  // Read anew each time: another service may be connected while files are deleted.
  const findConnection = () => listConnectionsFromDb(workspaceId)[0]
  // The loop ends when no connection is found. It advances because the row is removed in each
  // round; without that, the same first connection would come back forever.
  for (let connection = findConnection(); connection; connection = findConnection()) {
    await removeMirrors(connection.id)
    removeConnectionFromDb(connection.id)
  }
  await removeFiles(listWorkspaceFiles(getDb(), workspaceId))
  // These include what was stored while the others were deleted.
  const files = deleteWorkspaceFromDb(getDb(), workspaceId)
  // Happens after the row is gone and before the next wait, so that the payload below is not built
  // for a deleted workspace.
  if (peekActiveWorkspaceId() === workspaceId) switchWorkspace(DEFAULT_WORKSPACE_ID)
  await removeFiles(files)
  // This comes last, since it takes long.
  forgetTexts()
  return buildBootstrapPayload()
}
