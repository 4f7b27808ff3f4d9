import type { AgentChatHistoryItem } from '../../../shared/assistant/assistant'
import type { ChatMessage, ToolDefinition } from '../../gateway/chat'

const CHARACTERS_PER_TOKEN = 4
const HISTORY_TOKEN_BUDGET = 24_000
const DEFAULT_MAX_TOKENS = 4096
const MIN_COMPLETION_TOKENS = 1024
const MAX_COMPLETION_TOKENS = 8192
/** How many times as much a model may spend that had nothing left for its answer. */
const WIDER_FACTOR = 4
/** Models count differently. Where a request has to fit, a prompt counts as this many times its estimate. */
const SAFETY_FACTOR = 1.1

export function estimateTokens(text: string): number {
  return Math.ceil(text.length / CHARACTERS_PER_TOKEN)
}

export interface Prompt {
  messages: readonly ChatMessage[]
  tools: readonly ToolDefinition[]
}

/** Counts what nobody sees, too: the tools' definitions, the calls that were made and the thoughts before them. */
function estimatePrompt({ messages, tools }: Prompt): number {
  const texts = messages.flatMap(message => [
    typeof message.content === 'string' ? message.content : '',
    ...(message.role === 'assistant' ? [asText(message.tool_calls), asText(message.reasoning_details)] : []),
  ])
  const total = [...texts, tools.length ? JSON.stringify(tools) : ''].reduce(
    (sum, text) => sum + estimateTokens(text),
    0,
  )
  return Math.ceil(total * SAFETY_FACTOR)
}

const asText = (list: readonly object[] | undefined) => (list ? JSON.stringify(list) : '')

/** Whether the prompt leaves a model the tokens for a short answer. Any prompt does while its size isn't known. */
export function leavesRoom(prompt: Prompt, contextLength: number | undefined): boolean {
  return !contextLength || estimatePrompt(prompt) + MIN_COMPLETION_TOKENS <= contextLength
}

export function answerBudget(prompt: Prompt, contextLength: number | undefined): number {
  return completionMaxTokens(contextLength, estimatePrompt(prompt))
}

export function completionMaxTokens(contextLength: number | undefined, promptTokens: number): number {
  if (!contextLength) return DEFAULT_MAX_TOKENS
  return Math.min(Math.max(contextLength - promptTokens, MIN_COMPLETION_TOKENS), MAX_COMPLETION_TOKENS)
}

/** The budget of a model that had nothing left for its answer: more than it spent, as far as its memory goes. */
export function widerBudget(spent: number, prompt: Prompt, contextLength = Number.POSITIVE_INFINITY): number {
  return Math.max(spent, Math.min(spent * WIDER_FACTOR, contextLength - estimatePrompt(prompt)))
}

/** The newest part of the history that the budget holds, and always its newest item. */
export function clampHistory(
  history: readonly AgentChatHistoryItem[],
  budgetTokens = HISTORY_TOKEN_BUDGET,
): AgentChatHistoryItem[] {
  let spent = 0
  let start = history.length
  while (start > 0) {
    spent += estimateTokens(history[start - 1]!.content)
    if (spent > budgetTokens && start < history.length) break
    start -= 1
  }
  return history.slice(start)
}
