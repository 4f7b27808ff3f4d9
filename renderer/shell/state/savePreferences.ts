import type { UserPreferences } from '../../../shared/workspaces/preferences'
import type { AppStore } from './appStore'
import { preferencesOf } from './derive'

/**
 * Shows a change at once and then what the back end made of it. An answer knows nothing of the changes that
 * came after its question, so those are laid over it. What could not be saved stays on screen.
 */
export async function savePreferences(
  store: AppStore,
  change: Partial<UserPreferences>,
  save: () => Promise<UserPreferences>,
): Promise<void> {
  const settle = store.forThisWorkspace()
  store.set(state => ({
    preferences: { ...preferencesOf(state), ...change },
    unsavedPreferences: [...state.unsavedPreferences, change],
  }))
  let saved: UserPreferences | undefined
  try {
    saved = await save()
  } finally {
    settle(state => {
      const unsavedPreferences = state.unsavedPreferences.filter(other => other !== change)
      if (!saved) return { unsavedPreferences }
      return { unsavedPreferences, preferences: Object.assign({}, saved, ...unsavedPreferences) }
    })
  }
}
