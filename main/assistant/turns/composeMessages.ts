import type { AgentChatHistoryItem } from '../../../shared/assistant/assistant'
import type { ChatMessage, ToolDefinition } from '../../gateway/chat'
import { clampHistory, leavesRoom } from './tokens'

/** Stands before a history that begins with an answer: some makers refuse a talk that doesn't begin with a person. */
const BEGINNING: ChatMessage = { role: 'user', content: '(Earlier messages were left out.)' }

export interface Question {
  systemPrompt: string
  /** Says where the model finds what older messages said. */
  olderContext: string
  history: readonly AgentChatHistoryItem[]
  message: string
}

/**
 * What the model is sent first. The oldest messages are left out where the history is too long for any model, or for
 * this one.
 */
export function composeMessages(
  { systemPrompt, olderContext, history, message }: Question,
  tools: readonly ToolDefinition[],
  contextLength: number | undefined,
): ChatMessage[] {
  const kept = clampHistory(history)
  const compose = (): ChatMessage[] => {
    const dropped = history.length - kept.length
    const note = `\n\nNote: ${dropped} earlier conversation messages were omitted for length. ${olderContext}`
    return [
      { role: 'system', content: systemPrompt + (dropped ? note : '') },
      ...(kept[0]?.role === 'assistant' ? [BEGINNING] : []),
      ...joinRepeated([...kept, { role: 'user', content: message }]),
    ]
  }
  while (kept.length && !leavesRoom({ messages: compose(), tools }, contextLength)) kept.shift()
  return compose()
}

/**
 * Joins messages of the same speaker that follow each other, as after a question that failed: some makers refuse a talk
 * in which somebody speaks twice in a row.
 */
function joinRepeated(said: readonly AgentChatHistoryItem[]): AgentChatHistoryItem[] {
  const turns: AgentChatHistoryItem[] = []
  for (const { role, content } of said) {
    const before = turns.at(-1)
    if (before?.role === role) before.content += `\n\n${content}`
    else turns.push({ role, content })
  }
  return turns
}
