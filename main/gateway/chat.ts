import { AnswerFiltered, brokenOff } from './gatewayReply'
import { withinLongestAnswer } from './models'
import { postToOpenRouter } from './postToOpenRouter'
import type { ReasoningDetail } from './reasoning'
import { withinCredits } from './withinCredits'

export interface ToolCall {
  id: string
  type: 'function'
  /** `arguments` is JSON text, as the model wrote it. */
  function: { name: string; arguments: string }
}

export type ContentPart =
  { type: 'text'; text: string } | { type: 'input_audio'; input_audio: { data: string; format: string } }

export interface AssistantMessage {
  role: 'assistant'
  content: string | null
  tool_calls?: ToolCall[]
  /** Models that think refuse their own calls without them. */
  reasoning_details?: ReasoningDetail[]
}

export type ChatMessage =
  | AssistantMessage
  | { role: 'system' | 'user'; content: string | ContentPart[] }
  | { role: 'tool'; tool_call_id: string; content: string }

export interface ToolDefinition {
  type: 'function'
  function: { name: string; description: string; parameters: object }
}

export interface ChatRequest {
  model: string
  messages: ChatMessage[]
  tools?: ToolDefinition[]
  /** "none" asks for an answer in words alone. */
  toolChoice?: 'auto' | 'none'
  maxTokens?: number
  /** The longest pause while the answer arrives. */
  pauseMs?: number
}

export interface ChatResult {
  message: AssistantMessage
  /** Why the answer ended: "length" says that it reached its limit. */
  finishReason?: string
}

interface ChatReply {
  choices?: {
    /** A model that won't answer says so in a place of its own. */
    message?: AssistantMessage & { refusal?: string | null }
    finish_reason?: string | null
    error?: { message?: string }
  }[]
}

/** As many tokens as a model may spend on thinking before its first word. Most of them take fewer. */
const LONGEST_THOUGHTS = 16_000

/**
 * Gives one whole answer. A model that thinks first may spend all its tokens on that, so an answer that reached its
 * limit is asked for once more with a wider one.
 */
export async function createOpenRouterChatCompletion(
  apiKey: string,
  request: ChatRequest,
): Promise<ChatResult> {
  const answer = await complete(apiKey, request)
  if (answer.finishReason !== 'length' || !request.maxTokens) return answer
  return complete(apiKey, { ...request, maxTokens: request.maxTokens + LONGEST_THOUGHTS })
}

async function complete(apiKey: string, request: ChatRequest): Promise<ChatResult> {
  const { choices } = await withinCredits(request.maxTokens, maxTokens =>
    postToOpenRouter<ChatReply>(apiKey, {
      path: '/chat/completions',
      body: chatBody({ ...request, maxTokens }),
      pauseMs: request.pauseMs ?? 120_000,
    }),
  )
  const { message, finish_reason, error } = choices?.[0] ?? {}
  if (finish_reason === 'error') throw brokenOff(error?.message)
  if (finish_reason === 'content_filter' && !message?.content) throw new AnswerFiltered()
  if (!message) throw new Error('OpenRouter returned an empty response.')
  // A refusal must not pass for the answer: whoever asked for notes would store it as notes.
  if (message.refusal) throw new AnswerFiltered(message.refusal)
  return { message, finishReason: finish_reason ?? undefined }
}

export function chatBody({ model, messages, tools, toolChoice = 'auto', maxTokens }: ChatRequest): object {
  return {
    model,
    messages,
    tools,
    tool_choice: tools?.length ? toolChoice : undefined,
    max_tokens: withinLongestAnswer(model, maxTokens),
  }
}
