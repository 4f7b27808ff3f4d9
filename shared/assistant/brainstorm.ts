/*
 * Describes brainstorm sessions with their attached resources, messages and ticket drafts as Zod
 * schemas, and lists the requests that read and change them. Sessions and drafts are built in
 * layers: plain fields serve for patches, a base adds defaults, and the full record adds ids and
 * timestamps. Messages reuse the assistant's schemas, so a brainstorm's turn gives the same result
 * as one in the workspace. A draft can be edited, dismissed or turned into a Jira ticket.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { holdsAField } from '../holdsAField'
import { noInput } from '../noInput'
import { request } from '../request'
import {
  agentChatHistoryItemSchema,
  agentChatResultSchema,
  agentMessageSchema,
  agentMessagesListSchema,
  LONGEST_QUESTION,
} from './assistant'

/**
 * These two shapes and the two functions below belong together: a function wraps a plain id in the
 * object that its schema expects. A renamed field has to change in both.
 */
const byIdSchema = z.object({ id: z.string() })
const bySessionSchema = z.object({ sessionId: z.string() })
const byId = (id: string) => ({ id })
const bySession = (sessionId: string) => ({ sessionId })

/**
 * Used for adding a resource as well as for reading one back, so a kind removed here would make
 * stored resources of that kind fail the schema.
 */
export const brainstormResourceTypeSchema = z.enum([
  'gitlab_project',
  'jira_project',
  'confluence_doc',
  'ticket',
])
export type BrainstormResourceType = z.output<typeof brainstormResourceTypeSchema>

/** The fields of a session that a patch may change. They have no defaults, which would overwrite what is stored. */
const sessionFields = z.object({
  title: z.string().trim().check(characters(1, 160)),
  status: z.enum(['active', 'archived']),
  modelId: z.string().nullish(),
})

/**
 * Only a missing status becomes "active"; null is refused. The title is trimmed before it is
 * measured, so a title of blanks ends up empty and fails the minimum of 1.
 */
export const brainstormSessionBaseSchema = sessionFields.extend({
  status: sessionFields.shape.status.default('active'),
})

/**
 * Inherits the title's limits and the status default from the base, so a stricter title rule would
 * also apply to sessions that are already stored.
 */
export const brainstormSessionSchema = brainstormSessionBaseSchema.extend({
  id: z.string(),
  quartzmillWorkspaceId: z.string(),
  contextMarkdown: z.string(),
  createdAt: z.string(),
  updatedAt: z.string(),
  deletedAt: z.string().optional(),
})
export type BrainstormSession = z.output<typeof brainstormSessionSchema>

export const brainstormSessionCreateInputSchema = brainstormSessionBaseSchema
/**
 * This is the type after parsing, in which status is always present, although a caller may leave
 * it out of the input.
 */
export type BrainstormSessionCreateInput = z.output<typeof brainstormSessionCreateInputSchema>

/**
 * Built from the fields without defaults: a patch of { title: "Plan" } parses to just that title
 * and leaves the status alone. A modelId of null stays in the patch, which keeps it distinct from
 * one that was left out. An empty patch is refused.
 */
export const brainstormSessionUpdateInputSchema = z.object({
  id: z.string(),
  patch: sessionFields.partial().refine(holdsAField, 'At least one brainstorm session field is required.'),
})
export type BrainstormSessionPatch = z.output<typeof brainstormSessionUpdateInputSchema>['patch']

export const brainstormSessionGetInputSchema = byIdSchema
export const brainstormSessionDeleteInputSchema = byIdSchema

/**
 * The context has a request of its own, as sessionFields doesn't contain it: z.object drops
 * unknown keys, so contextMarkdown put into a session patch would be lost. An empty text is
 * allowed here.
 */
export const brainstormSessionUpdateContextInputSchema = z.object({
  id: z.string(),
  contextMarkdown: z.string().check(characters(0, 20_000)),
})

/**
 * The label is trimmed and then measured, whereas resourceId is taken exactly as given and must
 * only not be empty.
 */
export const brainstormResourceBaseSchema = z.object({
  resourceType: brainstormResourceTypeSchema,
  resourceId: z.string().min(1),
  label: z.string().trim().check(characters(1, 200)),
})

export const brainstormResourceSchema = brainstormResourceBaseSchema.extend({
  id: z.string(),
  sessionId: z.string(),
  addedAt: z.string(),
})
export type BrainstormResource = z.output<typeof brainstormResourceSchema>

/**
 * The caller names the session but not id or addedAt, which belong to the stored record; if sent,
 * they are dropped in parsing.
 */
export const brainstormResourceAddInputSchema = brainstormResourceBaseSchema.extend({ sessionId: z.string() })
export type BrainstormResourceAddInput = z.output<typeof brainstormResourceAddInputSchema>

export const brainstormResourceRemoveInputSchema = byIdSchema

/**
 * Opening a session gives its resources along with it. Messages and drafts are listed by requests
 * of their own, by session id.
 */
export const brainstormSessionDetailSchema = z.object({
  session: brainstormSessionSchema,
  resources: brainstormResourceSchema.array(),
})
export type BrainstormSessionDetail = z.output<typeof brainstormSessionDetailSchema>

export const brainstormMessagesListInputSchema = bySessionSchema

/**
 * There is no ephemeral flag here, so the one limit holds for every message: 8,000 UTF-16 units
 * pass and 8,001 are refused. The text isn't trimmed. As in the assistant's input, userMessage is
 * separate from the message, and more than 40 history items are refused.
 */
export const brainstormSendMessageInputSchema = z.object({
  sessionId: z.string(),
  message: z
    .string()
    .min(1)
    .refine(
      ({ length }) => length <= LONGEST_QUESTION,
      `A message can have ${LONGEST_QUESTION} characters at most.`,
    ),
  modelId: z.string().min(1),
  history: agentChatHistoryItemSchema.array().max(40),
  userMessage: agentMessageSchema,
})
export type BrainstormSendMessageInput = z.output<typeof brainstormSendMessageInputSchema>

/** The fields of a draft that a patch may change. They have no defaults, which would overwrite what is stored. */
const draftFields = z.object({
  title: z.string().trim().check(characters(1, 255)),
  descriptionMarkdown: z.string().check(characters(0, 20_000)),
  issueType: z.string().nullish(),
  jiraProjectId: z.string().nullish(),
  priorityName: z.string().nullish(),
  labels: z.string().array(),
})

/**
 * Missing labels become an empty list, so code that reads a parsed draft needs no check for
 * undefined.
 */
export const brainstormTicketDraftBaseSchema = draftFields.extend({
  labels: draftFields.shape.labels.default([]),
})

/**
 * The Jira fields are optional whatever the status is: the schema doesn't require a key of a
 * "created" draft, so readers have to allow for its absence.
 */
export const brainstormTicketDraftSchema = brainstormTicketDraftBaseSchema.extend({
  id: z.string(),
  sessionId: z.string(),
  status: z.enum(['draft', 'created']),
  jiraTicketId: z.string().optional(),
  jiraKey: z.string().optional(),
  /** Tickets that looked like duplicates when the draft was proposed. */
  similarTickets: z.object({ id: z.string(), key: z.string(), title: z.string() }).array().optional(),
  /** When the request for its ticket went out, if no answer came. The ticket may exist all the same. */
  sentAt: z.string().optional(),
  createdAt: z.string(),
  updatedAt: z.string(),
})
export type BrainstormTicketDraft = z.output<typeof brainstormTicketDraftSchema>

export const brainstormDraftsListInputSchema = bySessionSchema

/**
 * Leaving labels out keeps them out of the parsed patch, while an empty list stays in it as a
 * value. With the base schema, a patch of the title alone would also carry empty labels.
 */
export const brainstormDraftUpdateInputSchema = z.object({
  id: z.string(),
  patch: draftFields.partial().refine(holdsAField, 'At least one draft field is required.'),
})
export type BrainstormTicketDraftPatch = z.output<typeof brainstormDraftUpdateInputSchema>['patch']

export const brainstormDraftDismissInputSchema = byIdSchema

/**
 * Issue types are asked for by project key, not by the jiraProjectId that a draft can hold.
 */
export const brainstormCreateMetadataInputSchema = z.object({ jiraProjectKey: z.string().min(1) })

export const brainstormIssueTypeOptionSchema = z.object({ id: z.string(), name: z.string() })
export type BrainstormIssueTypeOption = z.output<typeof brainstormIssueTypeOptionSchema>

/**
 * Takes the project and issue type explicitly, because a draft may lack both. The issueTypeId
 * corresponds to the id of a BrainstormIssueTypeOption, not to its name.
 */
export const brainstormCreateJiraTicketFromDraftInputSchema = z.object({
  draftId: z.string(),
  jiraProjectKey: z.string().min(1),
  issueTypeId: z.string().min(1),
})
export type BrainstormCreateJiraTicketFromDraftInput = z.output<
  typeof brainstormCreateJiraTicketFromDraftInputSchema
>

/**
 * Requests with a last function are called with a plain id or key, the others with the whole input
 * object. Replies declared with z.custom, such as { deleted: true }, are types for the compiler
 * only; no value is checked against them. Updating, and creating a ticket, reply with the full
 * record, which a caller can put in place of its old one.
 */
export const brainstormRequests = {
  brainstormSessionsList: request(
    'brainstorm:sessions:list',
    'listBrainstormSessions',
    noInput,
    brainstormSessionSchema.array(),
  ),
  brainstormSessionGet: request(
    'brainstorm:session:get',
    'getBrainstormSession',
    brainstormSessionGetInputSchema,
    brainstormSessionDetailSchema,
    byId,
  ),
  brainstormSessionCreate: request(
    'brainstorm:session:create',
    'createBrainstormSession',
    brainstormSessionCreateInputSchema,
    brainstormSessionSchema,
  ),
  brainstormSessionUpdate: request(
    'brainstorm:session:update',
    'updateBrainstormSession',
    brainstormSessionUpdateInputSchema,
    brainstormSessionSchema,
  ),
  brainstormSessionDelete: request(
    'brainstorm:session:delete',
    'deleteBrainstormSession',
    brainstormSessionDeleteInputSchema,
    z.custom<{ deleted: true }>(),
    byId,
  ),
  brainstormSessionUpdateContext: request(
    'brainstorm:session:updateContext',
    'updateBrainstormContextMarkdown',
    brainstormSessionUpdateContextInputSchema,
    brainstormSessionSchema,
  ),
  brainstormResourceAdd: request(
    'brainstorm:resource:add',
    'addBrainstormResource',
    brainstormResourceAddInputSchema,
    brainstormResourceSchema,
  ),
  brainstormResourceRemove: request(
    'brainstorm:resource:remove',
    'removeBrainstormResource',
    brainstormResourceRemoveInputSchema,
    z.custom<{ removed: true }>(),
    byId,
  ),
  brainstormMessagesList: request(
    'brainstorm:messages:list',
    'listBrainstormMessages',
    brainstormMessagesListInputSchema,
    agentMessagesListSchema,
    bySession,
  ),
  brainstormSendMessage: request(
    'brainstorm:message:send',
    'sendBrainstormMessage',
    brainstormSendMessageInputSchema,
    agentChatResultSchema,
  ),
  brainstormDraftsList: request(
    'brainstorm:drafts:list',
    'listBrainstormDrafts',
    brainstormDraftsListInputSchema,
    brainstormTicketDraftSchema.array(),
    bySession,
  ),
  brainstormDraftUpdate: request(
    'brainstorm:draft:update',
    'updateBrainstormDraft',
    brainstormDraftUpdateInputSchema,
    brainstormTicketDraftSchema,
  ),
  brainstormDraftDismiss: request(
    'brainstorm:draft:dismiss',
    'dismissBrainstormDraft',
    brainstormDraftDismissInputSchema,
    z.custom<{ dismissed: true }>(),
    byId,
  ),
  brainstormCreateMetadata: request(
    'brainstorm:createMetadata',
    'getBrainstormCreateMetadata',
    brainstormCreateMetadataInputSchema,
    brainstormIssueTypeOptionSchema.array(),
    (jiraProjectKey: string) => ({ jiraProjectKey }),
  ),
  brainstormCreateJiraTicketFromDraft: request(
    'brainstorm:draft:createJiraTicket',
    'createJiraTicketFromBrainstormDraft',
    brainstormCreateJiraTicketFromDraftInputSchema,
    brainstormTicketDraftSchema,
  ),
}
