/*
 * Hands the application's theme down to the workspace rows that have no valid one, and then writes
 * the application's own row again.
 */
import type { Database } from 'better-sqlite3'
import { defaultAppPreferences, themeSchema } from '../../../shared/workspaces/preferences'
import { readAppPreferencesRow, readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'
import { migrateOnce } from './markers'

const WORKSPACE_ROWS = `SELECT key FROM user_preferences WHERE key LIKE 'workspace:%'`

/** The theme was one for the whole application; now each workspace has its own. */
export function migrateWorkspaceTheme(database: Database): void {
  migrateOnce(database, 'workspace_theme_v1', now => {
    // Read before the application's row is rewritten below. An absent row or an unknown theme
    // gives `void`.
    const theme = themeSchema.catch('void').parse(readPreferenceRow(database, 'app')?.theme)
    for (const key of database.prepare(WORKSPACE_ROWS).pluck().all() as string[]) {
      const stored = readPreferenceRow(database, key)
      // A workspace that already has a valid theme keeps it.
      if (stored && !themeSchema.safeParse(stored.theme).success)
        writePreferenceRow(database, key, { ...stored, theme }, now)
    }
    const { appIcon, ...app } = readAppPreferencesRow(database) ?? defaultAppPreferences
    // An icon equal to the default is passed on as undefined, not as a choice.
    const ownIcon = appIcon === defaultAppPreferences.appIcon ? undefined : appIcon
    writePreferenceRow(database, 'app', { ...app, appIcon: ownIcon }, now)
  })
}
