import { z } from 'zod'

/** A position in the cloud's feed of changes: digits that may outgrow a number. */
export const cloudCursorSchema = z.string().regex(/^[0-9]+$/)

/** One connection of the cloud account, as it is assigned to a cloud workspace. */
export const cloudBindingSnapshotSchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  capability: z.string(),
  displayName: z.string(),
  status: z.string(),
  selected: z.boolean(),
  /** May name a provider that this application doesn't know. */
  providerId: z.string(),
  providerHost: z.string(),
  grantDisplayName: z.string(),
  resourceId: z.string(),
  resourceType: z.string(),
  resourceExternalId: z.string(),
  resourceDisplayName: z.string(),
  resourceUrl: z.url().nullable(),
  resourceStatus: z.string(),
  updatedAt: z.iso.datetime(),
})
export type CloudBindingSnapshot = z.output<typeof cloudBindingSnapshotSchema>

export const cloudSetupSyncStatusSchema = z.strictObject({
  status: z.enum([
    'signed_out',
    'idle',
    'syncing',
    'offline',
    'conflict',
    'error',
    'upgrade_required',
    'disabled',
  ]),
  cursor: cloudCursorSchema,
  /** How many changes a sync would send now. */
  pendingOperations: z.int().min(0),
  conflicts: z
    .strictObject({
      operationId: z.guid(),
      entityType: z.string(),
      entityId: z.string(),
      /** What people call it, where that is known here. */
      name: z.string().optional(),
      code: z.string(),
      /** The id of a cloud workspace that may be the same as this one. */
      cloudWorkspaceId: z.string().optional(),
      isDeletedInCloud: z.boolean().optional(),
      currentRevision: z.int().nullable(),
    })
    .array(),
  bindings: cloudBindingSnapshotSchema.array(),
  workspaces: z
    .strictObject({
      localWorkspaceId: z.string(),
      cloudWorkspaceId: z.string().optional(),
      mode: z.enum(['local', 'cloud']),
      /** It belongs to another account than the one that is signed in. */
      isElsewhere: z.boolean().optional(),
    })
    .array(),
  availableWorkspaces: z
    .strictObject({
      id: z.string(),
      localId: z.string(),
      name: z.string(),
      slug: z.string(),
      /** It was deleted on this computer, and comes back only when it is matched. */
      wasDeletedHere: z.boolean().optional(),
      /** It may be one of this computer's: one was sent to be created under this id, and the answer was lost. */
      mayBeHere: z.boolean().optional(),
    })
    .array(),
  lastSyncedAt: z.iso.datetime().optional(),
  message: z.string().optional(),
})
export type CloudSetupSyncStatus = z.output<typeof cloudSetupSyncStatusSchema>

/** What a status says of the account's setup as long as nothing is known of it. */
export const emptyCloudSetup = {
  cursor: '0',
  pendingOperations: 0,
  conflicts: [],
  bindings: [],
  workspaces: [],
  availableWorkspaces: [],
} satisfies Partial<CloudSetupSyncStatus>

export const cloudWorkspaceAdoptionSchema = z
  .strictObject({
    workspaceId: z.string().min(1),
    /** "create" makes a new cloud workspace of the local one, "match" joins it to one that exists. */
    mode: z.enum(['create', 'match']),
    cloudWorkspaceId: z.string().min(1).optional(),
  })
  .refine(({ mode, cloudWorkspaceId }) => mode !== 'match' || cloudWorkspaceId !== undefined, {
    path: ['cloudWorkspaceId'],
    message: 'Matching requires a cloud workspace id.',
  })
export type CloudWorkspaceAdoption = z.output<typeof cloudWorkspaceAdoptionSchema>

export const cloudSyncConflictResolutionSchema = z.strictObject({
  operationId: z.guid(),
  resolution: z.enum(['keep_cloud', 'keep_local']),
})
export type CloudSyncConflictResolution = z.output<typeof cloudSyncConflictResolutionSchema>
