import { z } from 'zod'
import { characters } from '../characters'
import { holdsAField } from '../holdsAField'
import { markdownSchema } from '../markdown'
import { providerSourceSchema } from '../providerSource'

export const personSchema = z.object({
  id: z.string(),
  displayName: z.string(),
  email: z.string().optional(),
  avatarUrl: z.string().optional(),
})
export type Person = z.output<typeof personSchema>

export const statusSchema = z.object({
  id: z.string(),
  name: z.string(),
  category: z.enum(['todo', 'in_progress', 'done', 'other']),
})
export type Status = z.output<typeof statusSchema>
export type StatusCategory = Status['category']

const ticketReferenceSchema = z.object({ id: z.string(), key: z.string(), title: z.string() })

const ticketPrioritySchema = z.enum(['highest', 'high', 'medium', 'low', 'lowest'])

export const ticketSchema = z.object({
  id: z.string(),
  projectId: z.string(),
  source: providerSourceSchema,
  key: z.string(),
  title: z.string(),
  description: markdownSchema,
  status: statusSchema,
  assignee: personSchema.optional(),
  reporter: personSchema.optional(),
  priority: ticketPrioritySchema.optional(),
  /** How many of the ticket's comments are held here; absent until they were read from Jira. */
  commentCount: z.int().min(0).optional(),
  labels: z.string().array(),
  sprint: z.object({ id: z.string(), name: z.string() }).optional(),
  /** Closed sprints that it was in and that ended before it was finished. */
  formerSprintIds: z.string().array().optional(),
  parent: ticketReferenceSchema.optional(),
  children: ticketReferenceSchema.array(),
  /** "jiraProjectKey", "storyPoints" where Jira has them, and "rank", the lower the earlier in the backlog. */
  customFields: z.record(z.string(), z.unknown()),
  createdAt: z.string(),
  updatedAt: z.string(),
})
export type Ticket = z.output<typeof ticketSchema>
export type TicketPriority = z.output<typeof ticketPrioritySchema>

export const commentSchema = z.object({
  id: z.string(),
  author: personSchema,
  body: markdownSchema,
  createdAt: z.string(),
  updatedAt: z.string().optional(),
})
export type Comment = z.output<typeof commentSchema>

/**
 * Which of the workspace's tickets are asked for: all of them, unless something is given. A large workspace opens with
 * some of the space that it shows, and reads the others then.
 */
export const listTicketsInputSchema = z
  .object({
    ofShownSpace: z.boolean(),
    exceptProjectId: z.string(),
    /** How many at most: tickets of active sprints go first, then the newest. */
    limit: z.int().min(1),
    /** Only the tickets with these ids, as far as they still exist. */
    ids: z.string().array(),
  })
  .partial()
  .prefault({})
export type ListTicketsInput = z.output<typeof listTicketsInputSchema>

/** What may be changed on one ticket now, by Jira's own word. */
export const ticketEditMetadataSchema = z.object({
  ticketId: z.string(),
  editableFields: z.object({
    title: z.boolean(),
    description: z.boolean(),
    labels: z.boolean(),
    priority: z.boolean(),
    assignee: z.boolean(),
  }),
  /**
   * Jira names priorities in the account's language, and may have further ones: each comes with the priority that it
   * counts as here.
   */
  priorityOptions: z
    .object({ id: z.string(), name: z.string(), priority: ticketPrioritySchema.optional() })
    .array(),
  /** Their ids are bare Jira account ids, unlike a ticket's assignee. */
  assigneeOptions: personSchema.array(),
  transitionOptions: z.object({ id: z.string(), name: z.string(), to: statusSchema }).array(),
})
export type TicketEditMetadata = z.output<typeof ticketEditMetadataSchema>

export const listCommentsInputSchema = z.object({ ticketId: z.string() })

export const addCommentInputSchema = z.object({ ticketId: z.string(), body: z.string().trim().min(1) })

const labelSchema = z
  .string()
  .trim()
  .min(1)
  .refine(label => !/\s/.test(label), 'A label holds no blanks.')

export const jiraUpdateTicketInputSchema = z.object({
  ticketId: z.string(),
  patch: z
    .object({
      title: z.string().check(characters(1, 255)).optional(),
      description: z.string().check(characters(0, 32_768)).optional(),
      labels: labelSchema.array().max(50).optional(),
      priorityId: z.string().min(1).optional(),
      /** null leaves the ticket without an assignee. */
      assigneeId: z.string().min(1).nullable().optional(),
      transitionId: z.string().min(1).optional(),
    })
    .refine(holdsAField, 'At least one supported field is required.'),
  /** What the description read when its change began. Without it, the mirror's text counts. */
  baseDescription: z.string().optional(),
})
export type JiraUpdateTicketInput = z.output<typeof jiraUpdateTicketInputSchema>

/** The beginning of the error when Jira refuses a ticket's new status after it has saved the other fields. */
export const STATUS_REFUSED = 'Saved, but Jira refused the status: '

export const jiraRankTicketInputSchema = z
  .object({
    ticketId: z.string().min(1),
    beforeTicketId: z.string().min(1).optional(),
    /** Only counts when `beforeTicketId` is absent. */
    afterTicketId: z.string().min(1).optional(),
  })
  .refine(
    ({ beforeTicketId, afterTicketId }) => beforeTicketId ?? afterTicketId,
    'A neighboring ticket is required to reorder the Jira backlog.',
  )
export type JiraRankTicketInput = z.output<typeof jiraRankTicketInputSchema>

const newTitleSchema = z.string().trim().check(characters(1, 255))

export const jiraCreateTicketInputSchema = z.object({
  projectKey: z.string().min(1),
  issueTypeId: z.string().min(1),
  title: newTitleSchema,
  description: z.string().check(characters(0, 20_000)),
  labels: z.string().array().optional(),
})
export type JiraCreateTicketInput = z.output<typeof jiraCreateTicketInputSchema>

export const jiraDraftTicketDescriptionInputSchema = z.object({
  projectId: z.string().min(1),
  title: newTitleSchema,
  currentDescription: z.string().check(characters(0, 20_000)).optional(),
  /** With a current description, asks for a revision of it. */
  steeringInstruction: z.string().trim().check(characters(0, 4_000)).optional(),
})
export type JiraDraftTicketDescriptionInput = z.output<typeof jiraDraftTicketDescriptionInputSchema>

export const jiraDraftTicketDescriptionResultSchema = z.object({
  description: z.string().check(characters(1, 20_000)),
})
