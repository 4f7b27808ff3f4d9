/*
 * Describes with zod which preferences exist, what values they may take and which values stand in
 * when none are given. One object schema covers the application and one each workspace; their
 * shapes are spread into the schema of the user preferences. Types are inferred from the schemas,
 * and the default objects start from parsing an empty object. The small schemas for theme, icon,
 * scope, width and interval serve the stored shapes and the input schemas alike, so a limit that
 * changes there changes in both.
 */
import { z } from 'zod'
import { DAY_MS } from '../dayMs'
import { themeIds } from './themes'

/**
 * `as const` keeps the literal ids, from which both the enum and the type below follow. 'charcoal'
 * is also the schema's default icon and cannot go without changing that.
 */
export const appIconIds = [
  'charcoal',
  'blue',
  'gremlin',
  'lavender',
  'orange',
  'rose',
  'sage',
  'sand',
] as const
export type AppIconId = (typeof appIconIds)[number]

export const themeSchema = z.enum(themeIds)
const appIconSchema = z.enum(appIconIds)
/**
 * Has no default of its own. The workspace schema adds 'space', while the settings input leaves it
 * optional, so that a scope that is not given does not arrive as 'space'.
 */
const agentScopeTypeSchema = z.enum(['space', 'sprint', 'backlog'])
/**
 * Both ends are allowed: 280 and 640 pass, 279 and 330.5 do not.
 */
const agentRailWidthSchema = z.int().min(280).max(640)
/** In seconds, a day at most. 0 means never. */
const syncIntervalSchema = z
  .int()
  .min(0)
  .max(DAY_MS / 1000)

/** What holds for the whole application. */
export const appPreferencesSchema = z.object({
  font: z.enum(['inter', 'system', 'jetbrains-mono']).default('inter'),
  appIcon: appIconSchema.default('charcoal'),
  agentRailWidth: agentRailWidthSchema.optional(),
  lastActiveWorkspaceId: z.string().optional(),
})
export type AppPreferences = z.output<typeof appPreferencesSchema>

/** What each workspace has for itself. */
export const workspacePreferencesSchema = z.object({
  theme: themeSchema.default('void'),
  activeJiraSpaceId: z.string().optional(),
  activeConfluenceSpaceId: z.string().optional(),
  selectedModelId: z.string().optional(),
  agentScopeType: agentScopeTypeSchema.default('space'),
  agentScopeSprintId: z.string().optional(),
  gitlabAutoSyncIntervalSeconds: syncIntervalSchema.default(0),
  jiraAutoSyncIntervalSeconds: syncIntervalSchema.default(0),
  confluenceAutoSyncIntervalSeconds: syncIntervalSchema.default(0),
  /** The empty text means none, as absent does. */
  myJiraUserId: z.string().optional(),
  radarMinBaselineEvents: z.int().min(0).max(10_000).optional(),
  radarStuckMultiplier: z.number().min(0.1).max(10).optional(),
  radarChurnMultiplier: z.number().min(1).max(50).optional(),
})
export type WorkspacePreferences = z.output<typeof workspacePreferencesSchema>

/**
 * The result is flat. The two shapes share no key; if they did, the workspace's definition would
 * win, being spread last.
 */
export const userPreferencesSchema = z.object({
  ...appPreferencesSchema.shape,
  ...workspacePreferencesSchema.shape,
})
export type UserPreferences = z.output<typeof userPreferencesSchema>

/**
 * Parsing gives the font and the icon. The width has no default in the schema, so preferences
 * parsed without one lack it, and 330 comes only from here.
 */
export const defaultAppPreferences: AppPreferences = {
  ...appPreferencesSchema.parse({}),
  agentRailWidth: 330,
}

/**
 * The radar values are optional in the schema and are added after parsing, so nothing checks them
 * against their ranges when they change here.
 */
export const defaultWorkspacePreferences: WorkspacePreferences = {
  ...workspacePreferencesSchema.parse({}),
  radarMinBaselineEvents: 30,
  radarStuckMultiplier: 1.25,
  radarChurnMultiplier: 3,
}

export const defaultPreferences: UserPreferences = {
  ...defaultAppPreferences,
  ...defaultWorkspacePreferences,
}

/**
 * The theme is required here: an empty input fails instead of falling back to 'void'.
 */
export const setThemeInputSchema = z.object({ theme: themeSchema })

export const setAppIconInputSchema = z.object({ appIcon: appIconSchema })

/** Replaces both: a space that is not given is no longer selected. */
export const setActiveSpacesInputSchema = z.object({
  activeJiraSpaceId: z.string().optional(),
  activeConfluenceSpaceId: z.string().optional(),
})

/** A key that is not given stays as it is; a key given as undefined is cleared. */
export const setAgentSettingsInputSchema = z.object({
  selectedModelId: z.string().optional(),
  agentScopeType: agentScopeTypeSchema.optional(),
  agentScopeSprintId: z.string().optional(),
  agentRailWidth: agentRailWidthSchema.optional(),
  gitlabAutoSyncIntervalSeconds: syncIntervalSchema.optional(),
  jiraAutoSyncIntervalSeconds: syncIntervalSchema.optional(),
  confluenceAutoSyncIntervalSeconds: syncIntervalSchema.optional(),
  myJiraUserId: z.string().optional(),
})
export type SetAgentSettingsInput = z.output<typeof setAgentSettingsInputSchema>
