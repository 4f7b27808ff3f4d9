/*
 * Defines the shapes of workspaces and the requests that read and change them, together with those
 * for preferences. Small schemas build up to larger ones: the summary is extended to the list
 * item, and both go into the bootstrap, which also carries preferences and connections. The table
 * of requests at the end pairs each request with the schema of its input and of its answer.
 * Requests that create, change, delete or activate a workspace answer with a whole bootstrap, so
 * their caller gets the new state without asking again.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { connectionSummarySchema } from '../connections/connections'
import { noInput } from '../noInput'
import { request } from '../request'
import {
  appPreferencesSchema,
  setActiveSpacesInputSchema,
  setAgentSettingsInputSchema,
  setAppIconInputSchema,
  setThemeInputSchema,
  themeSchema,
  userPreferencesSchema,
  workspacePreferencesSchema,
} from './preferences'

/** The workspace that every installation begins with. */
export const DEFAULT_WORKSPACE_ID = 'default'

export const workspaceSummarySchema = z.object({
  id: z.string(),
  name: z.string(),
  slug: z.string(),
  icon: z.string().optional(),
})
export type WorkspaceSummary = z.output<typeof workspaceSummarySchema>

/**
 * Keeps the summary's fields and adds which services are connected. The bootstrap's active
 * workspace has the plain summary; these flags are found only in its list of workspaces.
 */
export const workspaceListItemSchema = workspaceSummarySchema.extend({
  jiraConnected: z.boolean(),
  gitlabConnected: z.boolean(),
  openRouterConnected: z.boolean(),
  elevenLabsConnected: z.boolean(),
})
export type WorkspaceListItem = z.output<typeof workspaceListItemSchema>

/** All that the page needs to start, and to show another workspace. */
export const bootstrapSchema = z.object({
  preferences: userPreferencesSchema,
  appPreferences: appPreferencesSchema,
  workspacePreferences: workspacePreferencesSchema,
  activeWorkspace: workspaceSummarySchema,
  workspaces: workspaceListItemSchema.array(),
  connections: connectionSummarySchema.array(),
  platform: z.enum(['aix', 'darwin', 'freebsd', 'linux', 'openbsd', 'sunos', 'win32', 'cygwin', 'netbsd']),
  appVersion: z.string(),
  /** Somebody has signed in to QuartzMill Cloud on this computer, and may still be. */
  hasCloudSession: z.boolean().optional(),
})
export type Bootstrap = z.output<typeof bootstrapSchema>

export const LONGEST_WORKSPACE_NAME = 80
/**
 * Trims before it counts, so spaces around a name use up none of the 80 characters, and a name of
 * spaces alone reaches the check as an empty text.
 */
const workspaceNameSchema = z.string().trim().check(characters(1, LONGEST_WORKSPACE_NAME))
/**
 * Not compared with the ids of the icon picker: any text that passes the length check is accepted.
 */
const workspaceIconSchema = z.string().trim().check(characters(0, 32))

export const workspaceCreateInputSchema = z.object({
  name: workspaceNameSchema,
  icon: workspaceIconSchema.optional(),
  theme: themeSchema.optional(),
})
/**
 * The type after parsing, in which the name and icon are already trimmed.
 */
export type WorkspaceCreateInput = z.output<typeof workspaceCreateInputSchema>

/**
 * Only the id is required. An icon that is left out and one that is null both pass and stay
 * distinct in the result, so whoever handles the input must not treat them as the same.
 */
export const workspaceUpdateInputSchema = z.object({
  workspaceId: z.string(),
  name: workspaceNameSchema.optional(),
  /** null takes the icon away. */
  icon: workspaceIconSchema.nullable().optional(),
  theme: themeSchema.optional(),
})
export type WorkspaceUpdateInput = z.output<typeof workspaceUpdateInputSchema>

/**
 * Here and in the next two, only the shape is checked: the id of a workspace that does not exist
 * passes as well.
 */
export const workspaceDeleteInputSchema = z.object({ workspaceId: z.string() })
export const workspaceSetActiveInputSchema = z.object({ workspaceId: z.string() })
export const workspaceExportInputSchema = z.object({ workspaceId: z.string() })

/**
 * The schema does not tie the two fields together, so a reader has to allow for a missing path
 * even when `exported` is true.
 */
export const workspaceExportResultSchema = z.object({
  /** False when the user closed the save dialog. */
  exported: z.boolean(),
  path: z.string().optional(),
})
export type WorkspaceExportResult = z.output<typeof workspaceExportResultSchema>

/**
 * As with the export, `bootstrap` may be absent whatever `imported` says, and needs its own check.
 */
export const workspaceImportResultSchema = z.object({
  /** False when the user closed the open dialog. */
  imported: z.boolean(),
  bootstrap: bootstrapSchema.optional(),
  warnings: z.string().array().optional(),
})

/** A workspace as the cloud setup sync carries it. */
export const workspaceData = z.strictObject({
  name: z.string(),
  slug: z.string(),
  icon: z.string().nullable(),
  sortOrder: z.int(),
})

/**
 * Lets a request take the bare id as its argument: 'default' becomes { workspaceId: 'default' },
 * which is what the input schemas for deleting, activating and exporting expect.
 */
const byWorkspaceId = (workspaceId: string) => ({ workspaceId })

/**
 * Each entry gives two names, the schema of the input and that of the answer. Some add a function
 * that builds the input object from a simpler argument, such as 'void' to { theme: 'void' }; its
 * result has to fit the input schema beside it. The preference requests answer with the merged
 * user preferences, not with a bootstrap.
 */
export const workspaceRequests = {
  appBootstrap: request('app:bootstrap', 'bootstrap', noInput, bootstrapSchema),
  workspacesList: request('workspaces:list', 'listWorkspaces', noInput, workspaceListItemSchema.array()),
  workspacesCreate: request(
    'workspaces:create',
    'createWorkspace',
    workspaceCreateInputSchema,
    bootstrapSchema,
  ),
  workspacesUpdate: request(
    'workspaces:update',
    'updateWorkspace',
    workspaceUpdateInputSchema,
    bootstrapSchema,
  ),
  workspacesDelete: request(
    'workspaces:delete',
    'deleteWorkspace',
    workspaceDeleteInputSchema,
    bootstrapSchema,
    byWorkspaceId,
  ),
  workspacesSetActive: request(
    'workspaces:setActive',
    'setActiveWorkspace',
    workspaceSetActiveInputSchema,
    bootstrapSchema,
    byWorkspaceId,
  ),
  workspacesExport: request(
    'workspaces:export',
    'exportWorkspace',
    workspaceExportInputSchema,
    workspaceExportResultSchema,
    byWorkspaceId,
  ),
  workspacesImport: request('workspaces:import', 'importWorkspace', noInput, workspaceImportResultSchema),
  preferencesSetTheme: request(
    'preferences:setTheme',
    'setTheme',
    setThemeInputSchema,
    userPreferencesSchema,
    (theme: z.input<typeof themeSchema>) => ({ theme }),
  ),
  preferencesSetAppIcon: request(
    'preferences:setAppIcon',
    'setAppIcon',
    setAppIconInputSchema,
    userPreferencesSchema,
    (appIcon: z.input<typeof setAppIconInputSchema>['appIcon']) => ({ appIcon }),
  ),
  preferencesSetActiveSpaces: request(
    'preferences:setActiveSpaces',
    'setActiveSpaces',
    setActiveSpacesInputSchema,
    userPreferencesSchema,
  ),
  preferencesSetAgentSettings: request(
    'preferences:setAgentSettings',
    'setAgentSettings',
    setAgentSettingsInputSchema,
    userPreferencesSchema,
  ),
}
