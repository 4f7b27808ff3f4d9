import { z } from 'zod'
import { connectionSummarySchema } from '../../../shared/connections/connections'
import { parse } from '../../../shared/parse'
import { workspacePreferencesSchema } from '../../../shared/workspaces/preferences'
import { listConnectionsFromDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import { getWorkspaceFromDb, isWorkspaceCloudManaged } from '../../store/workspaces/workspaces'

const WORKSPACE_BUNDLE_VERSION = 2

const workspaceFields = { name: z.string().trim().min(1), slug: z.string(), icon: z.string().optional() }
const { providerId, displayName, atlassianSiteId, baseUrl, accountEmail, status, cloudConnectionId } =
  connectionSummarySchema.shape
const connectionFields = {
  providerId,
  displayName,
  atlassianSiteId,
  baseUrl,
  accountEmail,
  status,
  secrets: z.record(z.string(), z.string()),
}

/** Bundles of the first version are read, but no longer written. Their secrets may hold credentials. */
const legacyWorkspaceExportBundleSchema = z.object({
  version: z.literal(1),
  exportedAt: z.string(),
  workspace: z.object(workspaceFields),
  preferences: workspacePreferencesSchema,
  connections: z.object(connectionFields).array(),
})

/** Written empty. A key that is there all the same is a stranger's, and all that is synced would go out under it. */
const noSecrets = connectionFields.secrets.transform((): Record<string, string> => ({}))

const currentWorkspaceExportBundleSchema = z.strictObject({
  version: z.literal(WORKSPACE_BUNDLE_VERSION),
  exportedAt: z.iso.datetime(),
  workspace: z.strictObject({ ...workspaceFields, cloudManaged: z.boolean() }),
  preferences: workspacePreferencesSchema,
  connections: z
    .strictObject({
      ...connectionFields,
      secrets: noSecrets,
      authMode: z.enum(['local', 'cloud']),
      cloudConnectionId,
    })
    .array(),
})

/** A workspace as it travels in a file: its looks, settings and connections, without what is mirrored. */
export const workspaceExportBundleSchema = z.discriminatedUnion('version', [
  legacyWorkspaceExportBundleSchema,
  currentWorkspaceExportBundleSchema,
])
export type WorkspaceBundle = z.output<typeof workspaceExportBundleSchema>

/** All that is known of a file that a later version wrote. */
export const laterBundleSchema = z.object({ version: z.number().gt(WORKSPACE_BUNDLE_VERSION) })

/** Makes the bundle of a workspace, for which credentials are never read. */
export function buildWorkspaceExportBundle(workspaceId: string): WorkspaceBundle {
  const workspace = getWorkspaceFromDb(workspaceId, getDb())
  if (!workspace) throw new Error('Workspace not found.')
  const { name, slug, icon } = workspace
  const connected = listConnectionsFromDb(workspaceId).filter(connection => connection.status === 'connected')
  return parse(currentWorkspaceExportBundleSchema, {
    version: WORKSPACE_BUNDLE_VERSION,
    exportedAt: new Date().toISOString(),
    workspace: { name, slug, icon, cloudManaged: isWorkspaceCloudManaged(getDb(), workspaceId) },
    preferences: getWorkspacePreferencesFromDb(workspaceId),
    connections: connected.map(({ id, quartzmillWorkspaceId, lastSyncedAt, ...connection }) => ({
      authMode: 'local',
      ...connection,
      secrets: {},
    })),
  })
}

export function workspaceBundleWarnings(bundle: WorkspaceBundle): string[] {
  if (bundle.version === 1)
    return [
      'Imported a legacy v1 workspace bundle. It may contain provider credentials; migrate its connections to QuartzMill Cloud and replace the old file.',
    ]
  if (bundle.workspace.cloudManaged)
    return [
      'Cloud-managed credentials were intentionally excluded. Sign in and match this workspace to restore its connection assignments.',
    ]
  return []
}
