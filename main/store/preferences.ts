import type { z } from 'zod'
import {
  type AppPreferences,
  appPreferencesSchema,
  defaultAppPreferences,
  defaultPreferences,
  defaultWorkspacePreferences,
  type UserPreferences,
  userPreferencesSchema,
  type WorkspacePreferences,
  workspacePreferencesSchema,
} from '../../shared/preferences'
import { getDb, inTransaction } from './database'
import {
  mergePreferences,
  readAppPreferencesRow,
  readPreferenceRow,
  readWorkspacePreferencesRow,
  splitPreferences,
  withoutInvalid,
  writePreferenceRow,
} from './preferenceRows'
import { DEFAULT_WORKSPACE_ID } from './workspaces'

export function getAppPreferencesFromDb(): AppPreferences {
  return readAppPreferencesRow(getDb()) ?? defaultAppPreferences
}

export function getWorkspacePreferencesFromDb(workspaceId: string): Partial<WorkspacePreferences> {
  return readWorkspacePreferencesRow(getDb(), workspaceId) ?? defaultWorkspacePreferences
}

/** Those of the workspace that was active last, with every default filled in. */
export function getPreferencesFromDb(): UserPreferences {
  const app = getAppPreferencesFromDb()
  const workspace = getWorkspacePreferencesFromDb(app.lastActiveWorkspaceId ?? DEFAULT_WORKSPACE_ID)
  return userPreferencesSchema.parse(mergePreferences(app, workspace))
}

/**
 * `named` lists what the caller changes, where that may be a change to the default. Without it, a stored member
 * that can't be read stays in the row wherever the part holds no more than its default: another version, or another
 * device of the user, may know how to read it.
 */
export function saveAppPreferencesToDb(app: AppPreferences, named: readonly string[] = []): AppPreferences {
  savePart('app', appPreferencesSchema, app, named)
  return app
}

export function saveWorkspacePreferencesToDb<Part extends Partial<WorkspacePreferences>>(
  workspaceId: string,
  workspace: Part,
  named: readonly string[] = [],
): Part {
  savePart(`workspace:${workspaceId}`, workspacePreferencesSchema, workspace, named)
  return workspace
}

/** A record that names no last active workspace leaves the stored one in place, and is saved for it. */
export function savePreferencesToDb(
  preferences: z.input<typeof userPreferencesSchema>,
  named: readonly string[] = [],
): UserPreferences {
  const valid = userPreferencesSchema.parse(preferences)
  const lastActiveWorkspaceId =
    valid.lastActiveWorkspaceId ?? getAppPreferencesFromDb().lastActiveWorkspaceId ?? DEFAULT_WORKSPACE_ID
  const saved = { ...valid, lastActiveWorkspaceId }
  const { app, workspace } = splitPreferences(saved)
  inTransaction(() => {
    saveAppPreferencesToDb(app, named)
    saveWorkspacePreferencesToDb(lastActiveWorkspaceId, workspace, named)
  })
  return saved
}

function savePart(key: string, schema: z.ZodObject, part: object, named: readonly string[]): void {
  const stored = readPreferenceRow(getDb(), key) ?? {}
  const readable = withoutInvalid(stored, schema)
  const given: Record<string, unknown> = { ...part }
  const defaults: Record<string, unknown> = defaultPreferences
  const unread = Object.entries(stored).filter(
    ([name]) =>
      !Object.hasOwn(readable, name) &&
      !named.includes(name) &&
      (given[name] === undefined || given[name] === defaults[name]),
  )
  writePreferenceRow(getDb(), key, { ...given, ...Object.fromEntries(unread) })
}
