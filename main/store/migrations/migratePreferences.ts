import type { Database } from 'better-sqlite3'
import { defaultPreferences, userPreferencesSchema } from '../../../shared/workspaces/preferences'
import { DEFAULT_WORKSPACE_ID } from '../../../shared/workspaces/workspaces'
import {
  readLegacyPreferences,
  readPreferenceRow,
  splitPreferences,
  writePreferenceRow,
} from '../workspaces/preferenceRows'

/** Splits the one record of earlier versions into the application's part and the default workspace's. */
export function migratePreferences(database: Database, now: string): void {
  if (database.prepare(`SELECT 1 FROM user_preferences WHERE key = 'app'`).get()) return
  const { app, workspace } = splitPreferences({
    lastActiveWorkspaceId: DEFAULT_WORKSPACE_ID,
    ...(readLegacyPreferences(database) ?? defaultPreferences),
  })
  writePreferenceRow(database, 'app', app, now)
  writePreferenceRow(database, `workspace:${DEFAULT_WORKSPACE_ID}`, workspace, now)
  // A record that could not be taken over whole is left for whoever wants to look at it.
  if (userPreferencesSchema.safeParse(readPreferenceRow(database, 'default')).success)
    database.exec(`DELETE FROM user_preferences WHERE key = 'default'`)
}
