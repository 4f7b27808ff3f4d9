import type { z } from 'zod'
import { appVersion, platformName } from '../../../platform'
import type { Bootstrap, bootstrapSchema } from '../../../shared/workspaces/workspaces'
import { hasCloudSession } from '../../cloud/account/getCloudAuthController'
import { requireActiveWorkspace } from '../../store/workspaces/activeWorkspace'
import {
  getAppPreferencesFromDb,
  getPreferencesFromDb,
  getWorkspacePreferencesFromDb,
} from '../../store/workspaces/preferences'
import { inActiveWorkspace, peekActiveWorkspaceId } from '../../store/workspaces/workspaceContext'
import { toWorkspaceSummary } from '../../store/workspaces/workspaces'
import { listConnections } from '../connections/connectionList'
import { listWorkspaces } from './listWorkspaces'
import { switchWorkspace } from './switchWorkspace'

/**
 * The page rebuilds itself from this. So it tells of the workspace that is shown now, even where the request for it
 * began in another.
 */
export function buildBootstrapPayload(): z.input<typeof bootstrapSchema> {
  return inActiveWorkspace(() => {
    const workspace = requireActiveWorkspace()
    // Another copy of the application may have deleted the one that was active.
    if (workspace.id !== peekActiveWorkspaceId()) switchWorkspace(workspace.id)
    return {
      preferences: getPreferencesFromDb(workspace.id),
      appPreferences: getAppPreferencesFromDb(),
      workspacePreferences: getWorkspacePreferencesFromDb(workspace.id),
      activeWorkspace: toWorkspaceSummary(workspace),
      workspaces: listWorkspaces(),
      connections: listConnections(),
      platform: platformName() as Bootstrap['platform'],
      appVersion: appVersion(),
      ...(hasCloudSession() && { hasCloudSession: true }),
    }
  })
}
