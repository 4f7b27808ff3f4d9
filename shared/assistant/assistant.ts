/*
 * Describes the assistant's chat turns, threads and progress events as Zod schemas and infers the
 * TypeScript types from them, so that a type can't drift from what is checked. The schemas are
 * then tied to named requests and to one pushed event. A turn is sent with agentSendMessage,
 * reports its progress in events that carry a turn key, and can be cancelled by that same key. The
 * requests of proposals, semantic search and OpenRouter are merged in at the end.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { noInput } from '../noInput'
import { noReply } from '../noReply'
import { pushedEvent, request } from '../request'
import { openrouterRequests } from './openrouter'
import { proposalRequests } from './proposals'
import { semanticRequests } from './semantic'

/** What an answer of the assistant is about. */
export const agentScopeSchema = z.object({
  type: z.enum(['space', 'sprint', 'backlog', 'ticket']),
  projectId: z.string().optional(),
  sprintId: z.string().optional(),
  ticketId: z.string().optional(),
})
export type AgentScope = z.output<typeof agentScopeSchema>

export const agentChatHistoryItemSchema = z.object({
  role: z.enum(['user', 'assistant']),
  content: z.string(),
})
export type AgentChatHistoryItem = z.output<typeof agentChatHistoryItemSchema>

/**
 * Unlike an item of the history, a stored message can also have the role "system", so messages
 * can't be passed on as history without leaving those out.
 */
export const agentMessageSchema = z.object({
  id: z.string(),
  role: z.enum(['user', 'assistant', 'system']),
  content: z.string(),
  createdAt: z.string(),
  toolCallsUsed: z.string().array().optional(),
})
export type AgentMessage = z.output<typeof agentMessageSchema>

export const agentMessagesListSchema = agentMessageSchema.array()

/**
 * The shorter limit holds for ordinary messages, the longer one for ephemeral prompts. Brainstorm
 * messages use the shorter one too.
 */
export const LONGEST_QUESTION = 8000
export const LONGEST_MACHINE_PROMPT = 60_000

/**
 * Length is checked twice: the field allows up to the longer limit, then the refinement applies
 * the shorter one unless ephemeral is true. A prompt of 9,000 letters therefore passes as
 * ephemeral and is refused otherwise, with the error placed on message. A history of 41 items is
 * refused, not cut down, so the caller has to trim it to 40 first.
 */
export const agentSendMessageInputSchema = z
  .object({
    message: z.string().check(characters(1, LONGEST_MACHINE_PROMPT)),
    modelId: z.string().min(1),
    scope: agentScopeSchema,
    history: agentChatHistoryItemSchema.array().max(40),
    /** What the thread stores and shows; its text may differ from what the model is given. */
    userMessage: agentMessageSchema,
    skipPersistUserMessage: z.boolean().optional(),
    conversationId: z.string().optional(),
    /** Set for machine-made prompts such as the sprint report: nothing of the turn is stored. */
    ephemeral: z.boolean().optional(),
  })
  .refine(({ message, ephemeral }) => ephemeral || message.length <= LONGEST_QUESTION, {
    path: ['message'],
    error: `A message can have ${LONGEST_QUESTION} characters at most.`,
  })
export type AgentSendMessageInput = z.output<typeof agentSendMessageInputSchema>

export const agentChatResultSchema = z.object({
  message: agentMessageSchema,
  toolCallsUsed: z.string().array(),
  truncated: z.boolean().optional(),
  iterationLimitReached: z.boolean().optional(),
})
export type AgentChatResult = z.output<typeof agentChatResultSchema>

export const agentConversationSchema = z.object({
  id: z.string(),
  title: z.string(),
  createdAt: z.string(),
  updatedAt: z.string(),
})
export type AgentConversation = z.output<typeof agentConversationSchema>

export const agentConversationCreateInputSchema = z.object({ title: z.string().check(characters(1, 120)) })

export const agentConversationDeleteInputSchema = z.object({ conversationId: z.string() })

/** Without an id it names the default thread, whose messages belong to no conversation. */
export const agentMessagesListInputSchema = z.object({ conversationId: z.string().optional() })

/** "workspace" for the workspace's assistant, "brainstorm:{sessionId}" for a brainstorm. */
const turnKeySchema = z.string()

export const agentCancelTurnInputSchema = z.object({ turnKey: turnKeySchema })

/** The error of a turn that ends early because somebody has cancelled it. */
export const TURN_CANCELLED = 'Turn cancelled.'

/**
 * The kind decides which other fields are required: a "token" without text is refused, while a
 * "tool" may leave out its detail. A new kind needs an entry of its own here.
 */
export const agentTurnProgressSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('status'), message: z.string() }),
  z.object({ kind: z.literal('tool'), toolName: z.string(), detail: z.string().optional() }),
  z.object({ kind: z.literal('token'), text: z.string() }),
])
export type AgentTurnProgress = z.output<typeof agentTurnProgressSchema>

/**
 * The key tells a listener which turn the progress belongs to, since the workspace's assistant and
 * brainstorms share this one event.
 */
export const agentTurnProgressEventSchema = z.object({
  turnKey: turnKeySchema,
  progress: agentTurnProgressSchema,
})
export type AgentTurnProgressEvent = z.output<typeof agentTurnProgressEventSchema>

/**
 * Leaves the field out when there is no id, and for an empty one as well, so that both name the
 * default thread.
 */
const byThread = (conversationId?: string) => (conversationId ? { conversationId } : {})

/**
 * Each entry joins a channel, a method name, the schema of the input and that of the reply. Where
 * a last function is given, it turns a plain argument into the input object, as "abc" into {
 * conversationId: "abc" }. With prefault, a missing input is parsed as {} and means the default
 * thread. The z.custom reply has no check function, so it gives a type to the compiler but accepts
 * any value at run time.
 */
export const agentRequests = {
  agentListMessages: request(
    'agent:listMessages',
    'listAgentMessages',
    agentMessagesListInputSchema.prefault({}),
    agentMessagesListSchema,
    byThread,
  ),
  agentClearMessages: request(
    'agent:clearMessages',
    'clearAgentMessages',
    agentMessagesListInputSchema.prefault({}),
    noReply,
    byThread,
  ),
  agentSendMessage: request(
    'agent:sendMessage',
    'sendAgentMessage',
    agentSendMessageInputSchema,
    agentChatResultSchema,
  ),
  agentCancelTurn: request(
    'agent:cancelTurn',
    'cancelAgentTurn',
    agentCancelTurnInputSchema,
    z.custom<{ cancelled: boolean }>(),
    (turnKey: string) => ({ turnKey }),
  ),
  agentConversationsList: request(
    'agent:conversations:list',
    'listAgentConversations',
    noInput,
    agentConversationSchema.array(),
  ),
  agentConversationCreate: request(
    'agent:conversations:create',
    'createAgentConversation',
    agentConversationCreateInputSchema,
    agentConversationSchema,
    (title: string) => ({ title }),
  ),
  agentConversationDelete: request(
    'agent:conversations:delete',
    'deleteAgentConversation',
    agentConversationDeleteInputSchema,
    noReply,
    (conversationId: string) => ({ conversationId }),
  ),
}

/**
 * Spreading lets a later group replace an earlier one's entry silently, so the keys must stay
 * distinct across the groups.
 */
export const assistantRequests = {
  ...agentRequests,
  ...proposalRequests,
  ...semanticRequests,
  ...openrouterRequests,
}

export const assistantEvents = {
  agentTurnProgress: pushedEvent('agent:turnProgress', 'onAgentTurnProgress', agentTurnProgressEventSchema),
}
