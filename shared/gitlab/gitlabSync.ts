import { z } from 'zod'
import { connectionSummarySchema } from '../connections/connections'
import { gitlabProjectSchema } from './gitlabProjects'

export const gitlabSyncInputSchema = z.object({
  /** The selected projects and those of the workspace's teams when absent or empty. */
  projectIds: z.string().array().optional(),
  /** Keep only keys of stored tickets among the Jira keys that commits mention; true when absent. */
  strictJiraKeys: z.boolean().optional(),
})
export type GitLabSyncInput = z.output<typeof gitlabSyncInputSchema>

export const gitlabSyncResultSchema = z.object({
  connection: connectionSummarySchema,
  projectsSynced: z.number(),
  selectedProjects: gitlabProjectSchema.array(),
  commitsSynced: z.number(),
  linksCreated: z.number(),
  cancelled: z.boolean().optional(),
  warnings: z.string().array().optional(),
  projects: gitlabProjectSchema.array(),
})
export type GitLabSyncResult = z.output<typeof gitlabSyncResultSchema>

export const gitlabSyncProgressSchema = z.object({
  phase: z.enum(['projects', 'commits', 'mirror', 'links', 'complete', 'cancelled']),
  message: z.string(),
  projectPath: z.string().optional(),
  /** Counts from 1. */
  projectIndex: z.number().optional(),
  projectTotal: z.number().optional(),
  projectsSynced: z.number(),
  commitsSynced: z.number(),
  linksCreated: z.number(),
  percent: z.number().min(0).max(100).optional(),
})
export type GitLabSyncProgress = z.output<typeof gitlabSyncProgressSchema>
