import { z } from 'zod'
import { providerSourceSchema } from '../providerSource'

/** A Jira project, which the page calls a space. */
export const projectSchema = z.object({
  id: z.string(),
  source: providerSourceSchema,
  key: z.string(),
  name: z.string(),
  providerId: z.string(),
  /** "software", "business" or "service_desk"; absent until Jira's list told it. */
  projectTypeKey: z.string().optional(),
  /** Absent on projects that come straight from Jira's list. */
  selected: z.boolean().optional(),
})
export type Project = z.output<typeof projectSchema>

export const sprintSchema = z.object({
  id: z.string(),
  source: providerSourceSchema,
  projectId: z.string(),
  name: z.string(),
  state: z.enum(['future', 'active', 'closed']),
  startsAt: z.string().optional(),
  endsAt: z.string().optional(),
  goal: z.string().optional(),
})
export type Sprint = z.output<typeof sprintSchema>

export const boardColumnSchema = z.object({
  id: z.string(),
  boardId: z.string(),
  name: z.string(),
  statusIds: z.string().array(),
})
export type BoardColumn = z.output<typeof boardColumnSchema>

export const boardSchema = z.object({
  id: z.string(),
  source: providerSourceSchema,
  projectId: z.string(),
  name: z.string(),
  type: z.enum(['scrum', 'kanban', 'simple', 'unknown']),
  columns: boardColumnSchema.array().optional(),
  issueIds: z.string().array().optional(),
  /** The board has more tickets than a sync reads. */
  issueIdsCapped: z.boolean().optional(),
})
export type Board = z.output<typeof boardSchema>
