import { z } from 'zod'
import { confluenceRefreshResultSchema } from '../confluence/confluence'
import { connectionSummarySchema } from '../connections/connections'
import { projectSchema } from './jiraProjects'

export const jiraSyncInputSchema = z
  .object({
    /** Which projects are synced: the selected ones when absent. */
    projectIds: z.string().array().optional(),
    includeConfluence: z.boolean().optional(),
    includeComments: z.boolean().optional(),
    commentWindowHours: z.int().min(1).max(336).optional(),
  })
  .prefault({})
export type JiraSyncInput = z.output<typeof jiraSyncInputSchema>

/** What a sync changed in the mirror. When a field is absent, any of its records may have changed. */
const changes = {
  changedTicketIds: z.string().array().optional(),
  goneTicketIds: z.string().array().optional(),
  /** Whether projects, sprints or boards changed. */
  listsChanged: z.boolean().optional(),
}

export const jiraSyncResultSchema = z.object({
  ...changes,
  connection: connectionSummarySchema,
  /** How many projects Jira has; those that were synced are listed beside it. */
  projectsSynced: z.number(),
  selectedProjects: projectSchema.array(),
  statusesSynced: z.number(),
  sprintsSynced: z.number(),
  ticketsSynced: z.number(),
  pagesSynced: z.number(),
  cancelled: z.boolean().optional(),
  warnings: z.string().array().optional(),
  confluence: confluenceRefreshResultSchema.optional(),
  confluenceError: z.string().optional(),
})
export type JiraSyncResult = z.output<typeof jiraSyncResultSchema>

export const jiraSyncProgressSchema = z.object({
  /** Only present once the sync is complete. */
  ...changes,
  phase: z.enum([
    'projects',
    'sprints',
    'statuses',
    'tickets',
    'changelog',
    'comments',
    'confluence',
    'complete',
    'cancelled',
  ]),
  message: z.string(),
  projectKey: z.string().optional(),
  /** Counts from 1. */
  projectIndex: z.number().optional(),
  projectTotal: z.number().optional(),
  pagesSynced: z.number(),
  ticketsSynced: z.number(),
  ticketsTotal: z.int().min(0).optional(),
  stepIndex: z.int().min(0).optional(),
  stepTotal: z.int().min(1).optional(),
  percent: z.number().min(0).max(100).optional(),
})
export type JiraSyncProgress = z.output<typeof jiraSyncProgressSchema>
export type JiraSyncChanges = Pick<JiraSyncResult, keyof typeof changes>
