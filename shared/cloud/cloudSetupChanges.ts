import { z } from 'zod'
import { workspaceData } from '../workspaces/workspaces'
import { cloudBindingSnapshotSchema, cloudCursorSchema } from './cloudSetupSync'

/** Sent with every pull and push; a reply of another version is refused. */
export const CLOUD_SETUP_SYNC_VERSION = 2

export const preferenceData = z.strictObject({
  value: z.union([z.string(), z.number(), z.boolean(), z.null()]),
})

/** A field ending in "Ref" holds an id that means the same on every desktop. */
export const teamData = z.strictObject({
  name: z.string(),
  jiraConnectionRef: z.string().nullable(),
  jiraProjectRef: z.string().nullable(),
  gitlabConnectionRef: z.string().nullable(),
  gitlabProjectRefs: z.string().array(),
  activityWindowHours: z.int(),
  audioEnabled: z.boolean(),
  defaultVoiceId: z.string().nullable(),
  defaultModelId: z.string().nullable(),
})

export const teamMemberData = z.strictObject({
  teamId: z.string(),
  jiraUserRef: z.string().nullable(),
  gitlabUserRef: z.string().nullable(),
  displayName: z.string(),
  pronunciation: z.string().nullable(),
  voiceId: z.string().nullable(),
  sortOrder: z.int(),
})

export const identityData = z.strictObject({
  jiraConnectionRef: z.string(),
  jiraUserRef: z.string(),
  gitlabConnectionRef: z.string(),
  gitlabUserRef: z.string(),
  linkSource: z.string(),
  confidence: z.number().nullable(),
})

function change<const EntityType extends string, Data extends z.ZodType>(entityType: EntityType, data: Data) {
  return z.strictObject({
    seq: cloudCursorSchema,
    entityType: z.literal(entityType),
    workspaceId: z.string(),
    entityId: z.string(),
    /** The team of a team member. */
    parentId: z.string().optional(),
    revision: z.int().min(0),
    deleted: z.boolean(),
    changedFields: z.string().array(),
    data: data.nullable(),
  })
}

export const cloudSetupChangeSchema = z.discriminatedUnion('entityType', [
  change('workspace', workspaceData),
  change('preference', preferenceData),
  change('team', teamData),
  change('team_member', teamMemberData),
  change('identity_link', identityData),
])
export type CloudSetupChange = z.output<typeof cloudSetupChangeSchema>

export const appliedResult = z.strictObject({
  operationId: z.guid(),
  status: z.literal('applied'),
  entityType: z.string(),
  entityId: z.string(),
  workspaceId: z.string(),
  revision: z.int(),
  seq: z.string(),
  canonicalId: z.string().optional(),
})

export const conflictResult = z.strictObject({
  operationId: z.guid(),
  status: z.literal('conflict'),
  conflict: z.strictObject({
    code: z.string(),
    entityType: z.string(),
    entityId: z.string(),
    expectedRevision: z.int(),
    currentRevision: z.int().nullable(),
    currentFields: z.string().array(),
  }),
})

export const cloudSetupPushResponseSchema = z.strictObject({
  schemaVersion: z.literal(CLOUD_SETUP_SYNC_VERSION),
  results: z.discriminatedUnion('status', [appliedResult, conflictResult]).array(),
  cursor: cloudCursorSchema,
  counts: z.strictObject({ applied: z.int(), conflicts: z.int() }),
})

export const cloudSetupPullResponseSchema = z.strictObject({
  schemaVersion: z.literal(CLOUD_SETUP_SYNC_VERSION),
  cursor: cloudCursorSchema,
  hasMore: z.boolean(),
  changes: cloudSetupChangeSchema.array(),
  bindings: cloudBindingSnapshotSchema.array(),
})

/** How a local workspace joins the cloud: as a new cloud workspace, or matched to one that is there. */
export const workspaceAdoptionData = z.discriminatedUnion('adoption', [
  z.strictObject({ adoption: z.literal('create'), ...workspaceData.shape }),
  z.strictObject({ adoption: z.literal('match'), matchWorkspaceId: z.string() }),
])

function operation<const EntityType extends string, Data extends z.ZodType>(
  entityType: EntityType,
  data: Data,
) {
  return z.strictObject({
    /** An operation has the same id on every attempt, so that the cloud applies it once. */
    operationId: z.guid(),
    entityType: z.literal(entityType),
    entityId: z.string(),
    /** The team of a team member. */
    parentId: z.string().optional(),
    /** The cloud workspace; one that is yet to be created has none. */
    workspaceId: z.string().optional(),
    action: z.enum(['upsert', 'delete']),
    /** The revision that this desktop last saw, 0 for what is new. */
    expectedRevision: z.int(),
    /** Absent when something is deleted. */
    data: data.optional(),
  })
}

export const cloudSetupOperationSchema = z.discriminatedUnion('entityType', [
  operation('workspace', z.union([workspaceData, workspaceAdoptionData])),
  operation('preference', preferenceData),
  operation('team', teamData),
  operation('team_member', teamMemberData),
  operation('identity_link', identityData),
])
export type CloudSetupOperation = z.output<typeof cloudSetupOperationSchema>

export const cloudSetupPushSchema = z.strictObject({
  schemaVersion: z.literal(CLOUD_SETUP_SYNC_VERSION),
  deviceId: z.string(),
  operations: cloudSetupOperationSchema.array().min(1).max(100),
})
