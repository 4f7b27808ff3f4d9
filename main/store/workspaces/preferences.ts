import type { z } from 'zod'
import { promptModelId } from '../../../shared/assistant/openrouter'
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
} from '../../../shared/workspaces/preferences'
import { getDb, inTransaction } from '../database'
import {
  mergePreferences,
  readAppPreferencesRow,
  readPreferenceRow,
  readWorkspacePreferencesRow,
  splitPreferences,
  withoutInvalid,
  writePreferenceRow,
} from './preferenceRows'

export function getAppPreferencesFromDb(): AppPreferences {
  return readAppPreferencesRow(getDb()) ?? defaultAppPreferences
}

export function getWorkspacePreferencesFromDb(workspaceId: string): Partial<WorkspacePreferences> {
  return readWorkspacePreferencesRow(getDb(), workspaceId) ?? defaultWorkspacePreferences
}

/** The application's and the workspace's preferences together, with every default filled in. */
export function getPreferencesFromDb(workspaceId: string): UserPreferences {
  return userPreferencesSchema.parse(
    mergePreferences(getAppPreferencesFromDb(), getWorkspacePreferencesFromDb(workspaceId)),
  )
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

/** The model that a workspace has chosen to ask. */
export function getChosenModelId(workspaceId: string): string | undefined {
  const { selectedModelId } = getWorkspacePreferencesFromDb(workspaceId)
  return selectedModelId && promptModelId(selectedModelId)
}

/** The first model that a workspace asks is its own from then on, until another one is chosen. */
export function keepFirstModel(workspaceId: string, selectedModelId: string): void {
  const preferences = getWorkspacePreferencesFromDb(workspaceId)
  if (preferences.selectedModelId) return
  saveWorkspacePreferencesToDb(workspaceId, { ...preferences, selectedModelId }, ['selectedModelId'])
}

export function savePreferencesToDb(
  workspaceId: string,
  preferences: UserPreferences,
  named: readonly string[] = [],
): void {
  const { app, workspace } = splitPreferences(preferences)
  inTransaction(() => {
    saveAppPreferencesToDb(app, named)
    saveWorkspacePreferencesToDb(workspaceId, workspace, named)
  })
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
