/*
 * Answers requests about workspaces, their export and import, and the preferences. Preference
 * requests go through setPreferences, which returns the preferences to answer with; two of them
 * have an effect beyond that, on the app icon and on the shown sync status. Deleting a workspace
 * is wrapped in saving, so finishSaving waits for it.
 */
import type { workspaceRequests } from '../../../../shared/workspaces/workspaces'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { broadcastSyncStatus } from '../../sync/broadcastSyncStatus'
import { applyAppIcon } from '../../window/appIcon'
import { buildBootstrapPayload } from '../../workspaces/bootstrapPayload'
import { listWorkspaces } from '../../workspaces/listWorkspaces'
import { setPreferences } from '../../workspaces/preferences'
import {
  exportWorkspaceBundleToFile,
  importWorkspaceBundleFromFile,
} from '../../workspaces/workspaceBundleFiles'
import {
  activateWorkspace,
  createWorkspace,
  deleteWorkspace,
  updateWorkspace,
} from '../../workspaces/workspaces'
import type { Handlers } from '../handler'
import { saving } from '../saving'

export const workspaceHandlers: Handlers<typeof workspaceRequests> = {
  appBootstrap: buildBootstrapPayload,
  workspacesList: listWorkspaces,
  workspacesCreate: createWorkspace,
  workspacesUpdate: updateWorkspace,
  workspacesDelete: saving(({ workspaceId }) => deleteWorkspace(workspaceId)),
  workspacesSetActive: ({ workspaceId }) => activateWorkspace(workspaceId),
  workspacesExport: ({ workspaceId }) => exportWorkspaceBundleToFile(workspaceId),
  workspacesImport: importWorkspaceBundleFromFile,
  preferencesSetTheme: setPreferences,
  preferencesSetAppIcon: ({ appIcon }) => {
    const preferences = setPreferences({ appIcon })
    // Applies the icon from the returned preferences and not from the input, so what is shown
    // matches what was kept. If setPreferences throws, the icon stays as it was.
    applyAppIcon(preferences.appIcon)
    return preferences
  },
  // Picks out the two fields by name, so anything else in the input doesn't reach the preferences.
  preferencesSetActiveSpaces: ({ activeJiraSpaceId, activeConfluenceSpaceId }) =>
    setPreferences({ activeJiraSpaceId, activeConfluenceSpaceId }),
  preferencesSetAgentSettings: settings => {
    const preferences = setPreferences(settings)
    // The sync status tells when each provider is checked next.
    const isRescheduled = Object.keys(settings).some(name => name.endsWith('AutoSyncIntervalSeconds'))
    // Only the names of the settings are looked at: sending an interval with its old value
    // broadcasts too, while a change of other settings doesn't. It must follow setPreferences, so
    // that the status is worked out from the new interval.
    if (isRescheduled) broadcastSyncStatus(getActiveWorkspaceId())
    return preferences
  },
}
