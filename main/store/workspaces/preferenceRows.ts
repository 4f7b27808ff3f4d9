import type { Database } from 'better-sqlite3'
import type { z } from 'zod'
import {
  type AppPreferences,
  appPreferencesSchema,
  defaultAppPreferences,
  type UserPreferences,
  userPreferencesSchema,
  type WorkspacePreferences,
  workspacePreferencesSchema,
} from '../../../shared/workspaces/preferences'
import { logMain, summarizeError } from '../../log'

type Members = Record<string, unknown>

/** The assistant's notes lie beside the preferences, as plain text. */
export const notesKey = (workspaceId: string) => `agent-context-notes:${workspaceId}`

/** Where the workspace part has a member of the same name, it wins. */
export function mergePreferences<App extends object, Workspace extends object>(
  app: App,
  workspace: Workspace,
): App & Workspace {
  return { ...app, ...workspace }
}

export function splitPreferences(preferences: UserPreferences): {
  app: AppPreferences
  workspace: WorkspacePreferences
} {
  return {
    app: pick(preferences, appPreferencesSchema) as AppPreferences,
    workspace: pick(preferences, workspacePreferencesSchema) as WorkspacePreferences,
  }
}

/** These readers take the handle, since the schema steps call them while it is still being opened. */
export function readAppPreferencesRow(database: Database): AppPreferences | undefined {
  const stored = readPreferenceRow(database, 'app')
  if (!stored) return undefined
  const kept = withoutInvalid(stored, appPreferencesSchema)
  return { ...defaultAppPreferences, ...pick(kept, appPreferencesSchema) }
}

/**
 * No defaults are added, and members that this version does not know stay; one named like a member of the
 * application's part would win over it in the merged record, so it has to be valid too.
 */
export function readWorkspacePreferencesRow(
  database: Database,
  workspaceId: string,
): Partial<WorkspacePreferences> | undefined {
  const stored = readPreferenceRow(database, `workspace:${workspaceId}`)
  return stored && withoutInvalid(stored, userPreferencesSchema)
}

/** The one record that held all preferences before there were workspaces. */
export function readLegacyPreferences(database: Database): UserPreferences | undefined {
  const stored = readPreferenceRow(database, 'default')
  return stored && userPreferencesSchema.parse(withoutInvalid(stored, userPreferencesSchema))
}

const SELECT_PREFERENCE = 'SELECT value FROM user_preferences WHERE key = ?'

/** A damaged row reads as absent: preferences never keep the application from starting. */
export function readPreferenceRow(database: Database, key: string): Members | undefined {
  const text = database.prepare(SELECT_PREFERENCE).pluck().get(key) as string | undefined
  if (text === undefined) return undefined
  try {
    const value: unknown = JSON.parse(text)
    if (value && typeof value === 'object' && !Array.isArray(value)) return value as Members
    throw new Error('Not a record')
  } catch (error) {
    logMain('warn', 'store.preferences', 'Stored preferences are damaged', {
      key,
      error: summarizeError(error),
    })
    return undefined
  }
}

const UPSERT_PREFERENCE = `
  INSERT INTO user_preferences (key, value, updated_at) VALUES (?, ?, ?)
  ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`

export function writePreferenceRow(
  database: Database,
  key: string,
  value: string | object,
  now = new Date().toISOString(),
): void {
  database.prepare(UPSERT_PREFERENCE).run(key, typeof value === 'string' ? value : JSON.stringify(value), now)
}

/** Takes out what is null, unknown or out of bounds, so that its default applies; the rest is kept. */
export function withoutInvalid(stored: Members, { shape }: z.ZodObject): Members {
  return Object.fromEntries(
    Object.entries(stored).filter(([name, value]) => {
      const schema = Object.hasOwn(shape, name) && shape[name]
      return !schema || (schema as z.ZodType).safeParse(value).success
    }),
  )
}

function pick(record: Members, { shape }: z.ZodObject): Members {
  return Object.fromEntries(Object.entries(record).filter(([name]) => Object.hasOwn(shape, name)))
}
