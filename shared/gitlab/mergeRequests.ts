/*
 * Describes a GitLab merge request and the input that asks for those of one ticket; two projects
 * can both have an iid of 7, so tell merge requests apart by id, not by iid alone.
 */
import { z } from 'zod'

export const mergeRequestSchema = z.object({
  id: z.string(),
  projectId: z.string(),
  /** The number that people know it by, within its project. */
  iid: z.number(),
  title: z.string(),
  description: z.string(),
  state: z.enum(['opened', 'merged', 'closed', 'locked']),
  sourceBranch: z.string(),
  targetBranch: z.string(),
  authorName: z.string().optional(),
  authorUsername: z.string().optional(),
  mergedAt: z.string().optional(),
  createdAt: z.string(),
  updatedAt: z.string(),
  webUrl: z.string(),
})
export type MergeRequest = z.output<typeof mergeRequestSchema>

export const mrsForTicketInputSchema = z.object({ ticketId: z.string() })
