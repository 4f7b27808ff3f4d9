/*
 * Answers the requests about workspaces, their export and import, and the preferences. Handlers
 * given by name receive the input and the caller as they are; the others unpack the one field that
 * the function needs. All changes to preferences pass through `setPreferences`, whose result is
 * the reply.
 */
import type { workspaceRequests } from '../../../shared/workspaces'
import { applyAppIcon } from '../appIcon'
import { buildBootstrapPayload } from '../bootstrapPayload'
import type { Handlers } from '../handler'
import { listWorkspaces } from '../listWorkspaces'
import { setPreferences } from '../preferences'
import { exportWorkspaceBundleToFile, importWorkspaceBundleFromFile } from '../workspaceBundleFiles'
import { activateWorkspace, createWorkspace, deleteWorkspace, updateWorkspace } from '../workspaces'

export const workspaceHandlers: Handlers<typeof workspaceRequests> = {
  appBootstrap: buildBootstrapPayload,
  workspacesList: listWorkspaces,
  workspacesCreate: createWorkspace,
  workspacesUpdate: updateWorkspace,
  workspacesDelete: ({ workspaceId }) => deleteWorkspace(workspaceId),
  workspacesSetActive: ({ workspaceId }) => activateWorkspace(workspaceId),
  workspacesExport: ({ workspaceId }) => exportWorkspaceBundleToFile(workspaceId),
  workspacesImport: importWorkspaceBundleFromFile,
  preferencesSetTheme: setPreferences,
  // The icon is applied after saving and from the saved preferences, so what is shown matches what
  // is stored. If saving throws, the icon stays as it is.
  preferencesSetAppIcon: ({ appIcon }) => {
    const preferences = setPreferences({ appIcon })
    applyAppIcon(preferences.appIcon)
    return preferences
  },
  preferencesSetActiveSpaces: ({ activeJiraSpaceId, activeConfluenceSpaceId }) =>
    setPreferences({ activeJiraSpaceId, activeConfluenceSpaceId }),
  preferencesSetAgentSettings: setPreferences,
}
