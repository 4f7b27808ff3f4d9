import { parse } from '../../../shared/parse'
import { type UserPreferences, userPreferencesSchema } from '../../../shared/workspaces/preferences'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getPreferencesFromDb, savePreferencesToDb } from '../../store/workspaces/preferences'

/**
 * The preferences of the active workspace, with every default filled in. What is stored is brought to the same form.
 */
export function getPreferences(): UserPreferences {
  return setPreferences({})
}

/**
 * Changes exactly what the patch names; a member that it names without a value is cleared. Another copy of the
 * application may have another workspace open, so what belongs to a workspace is kept under this copy's own.
 */
export function setPreferences(patch: Partial<UserPreferences>): UserPreferences {
  const workspaceId = getActiveWorkspaceId()
  const preferences = parse(userPreferencesSchema, { ...getPreferencesFromDb(workspaceId), ...patch })
  savePreferencesToDb(workspaceId, preferences, Object.keys(patch))
  return preferences
}
