import type { z } from 'zod'
import { appVersion, platformName } from '../../platform'
import { userPreferencesSchema } from '../../shared/preferences'
import type { Bootstrap, bootstrapSchema } from '../../shared/workspaces'
import { requireActiveWorkspace } from '../store/activeWorkspace'
import { mergePreferences } from '../store/preferenceRows'
import { getAppPreferencesFromDb, getWorkspacePreferencesFromDb } from '../store/preferences'
import { inActiveWorkspace, peekActiveWorkspaceId } from '../store/workspaceContext'
import { toWorkspaceSummary } from '../store/workspaces'
import { listConnections } from './connectionList'
import { listWorkspaces } from './listWorkspaces'
import { parse } from './parse'
import { showWorkspace } from './showWorkspace'

/**
 * The page rebuilds itself from this. So it tells of the workspace that is shown now, even where the request for it
 * began in another.
 */
export function buildBootstrapPayload(): z.input<typeof bootstrapSchema> {
  return inActiveWorkspace(() => {
    const workspace = requireActiveWorkspace()
    // Another copy of the application may have deleted the one that was active.
    if (workspace.id !== peekActiveWorkspaceId()) showWorkspace(workspace.id)
    const appPreferences = getAppPreferencesFromDb()
    const workspacePreferences = getWorkspacePreferencesFromDb(workspace.id)
    return {
      preferences: parse(userPreferencesSchema, mergePreferences(appPreferences, workspacePreferences)),
      appPreferences,
      workspacePreferences,
      activeWorkspace: toWorkspaceSummary(workspace),
      workspaces: listWorkspaces(),
      connections: listConnections(),
      platform: platformName() as Bootstrap['platform'],
      appVersion: appVersion(),
    }
  })
}
