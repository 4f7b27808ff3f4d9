import { z } from 'zod'
import { noInput } from '../noInput'
import { pushedEvent, request } from '../request'

/** The end of the error that refuses a sync while another one of its provider runs in the workspace. */
export const SYNC_ALREADY_RUNNING = 'sync is already running for this workspace.'

/** The error of all that ends early because somebody has cancelled the sync. */
export const SYNC_CANCELLED = 'Sync cancelled.'

export const syncProviderIdSchema = z.enum(['all', 'jira', 'confluence', 'gitlab'])
export type SyncProviderId = z.output<typeof syncProviderIdSchema>

export const syncScopeTypeSchema = z.enum([
  'workspace',
  'jira-project',
  'confluence-space',
  'gitlab-project',
  'provider',
])
export type SyncScopeType = z.output<typeof syncScopeTypeSchema>

export const syncTriggerSchema = z.enum([
  'background',
  'manual',
  'startup',
  'settings',
  'gap-remediation',
  'probe',
])
export type SyncTrigger = z.output<typeof syncTriggerSchema>

export const syncRunStatusSchema = z.enum(['running', 'success', 'partial', 'failed', 'cancelled', 'skipped'])
export type SyncRunStatus = z.output<typeof syncRunStatusSchema>

export const syncFreshnessStateSchema = z.enum([
  'unknown',
  'checking',
  'up_to_date',
  'changes_available',
  'syncing',
  'needs_attention',
])
export type SyncFreshnessState = z.output<typeof syncFreshnessStateSchema>

/** What a run was asked to do and did, or what a probe found. Whoever writes it chooses the keys. */
export const syncSummarySchema = z.record(z.string(), z.unknown())
export type SyncSummary = z.output<typeof syncSummarySchema>

export const syncRunSchema = z.object({
  id: z.string(),
  workspaceId: z.string(),
  connectionId: z.string().optional(),
  providerId: syncProviderIdSchema,
  scopeType: syncScopeTypeSchema,
  /** The provider's id for a whole provider, else the chosen ids or keys, sorted and joined by commas. */
  scopeKey: z.string(),
  trigger: syncTriggerSchema,
  status: syncRunStatusSchema,
  startedAt: z.string(),
  finishedAt: z.string().optional(),
  summary: syncSummarySchema,
  errorMessage: z.string().optional(),
})
export type SyncRun = z.output<typeof syncRunSchema>

export const syncFreshnessSchema = z.object({
  id: z.string(),
  workspaceId: z.string(),
  providerId: syncProviderIdSchema,
  scopeType: syncScopeTypeSchema,
  scopeKey: z.string(),
  freshness: syncFreshnessStateSchema,
  lastCheckedAt: z.string().optional(),
  lastSyncedAt: z.string().optional(),
  nextCheckAt: z.string().optional(),
  pendingSummary: syncSummarySchema,
  errorMessage: z.string().optional(),
  updatedAt: z.string(),
})
export type SyncFreshness = z.output<typeof syncFreshnessSchema>

export const workspaceSyncStatusSchema = z.object({
  workspaceId: z.string(),
  freshness: syncFreshnessStateSchema,
  providers: syncFreshnessSchema.array(),
  recentRuns: syncRunSchema.array(),
  lastCheckedAt: z.string().optional(),
  /** When the workspace was last synced through one of its present connections. */
  lastSyncedAt: z.string().optional(),
  /** When the next provider is due to be checked. Absent when none is checked by itself. */
  nextCheckAt: z.string().optional(),
  /** The connections whose credentials were refused or are gone. */
  lostConnectionIds: z.string().array().optional(),
  /** When risks were last looked for, which may have changed all flags. */
  radarPassAt: z.string().optional(),
  updatedAt: z.string().optional(),
})
export type WorkspaceSyncStatus = z.output<typeof workspaceSyncStatusSchema>

export const syncRunsListInputSchema = z.object({ limit: z.int().min(1).max(200).optional() }).prefault({})

export const syncNowInputSchema = z
  .object({
    /** Syncs each provider that needs no attention, whether or not it has anything new. */
    force: z.boolean().optional(),
    providerId: syncProviderIdSchema.optional(),
  })
  .prefault({})
export type SyncNowInput = z.output<typeof syncNowInputSchema>

export const syncRequests = {
  syncStatusGet: request('sync:status:get', 'getSyncStatus', noInput, workspaceSyncStatusSchema),
  syncRunsList: request(
    'sync:runs:list',
    'listSyncRuns',
    syncRunsListInputSchema,
    syncRunSchema.array(),
    (limit?: number) => (limit ? { limit } : {}),
  ),
  syncNow: request(
    'sync:now',
    'syncNow',
    syncNowInputSchema,
    workspaceSyncStatusSchema,
    (input: SyncNowInput = {}) => input,
  ),
}

export const syncEvents = {
  syncStatusChanged: pushedEvent('sync:statusChanged', 'onSyncStatusChanged', workspaceSyncStatusSchema),
}
