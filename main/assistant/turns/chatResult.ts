import { randomUUID } from 'node:crypto'
import type { AgentChatResult } from '../../../shared/assistant/assistant'
import type { Answer } from './runTurn'

/** The answer as a message, to be stored and shown. */
export function toChatResult({ texts, toolCallsUsed, ...flags }: Answer): AgentChatResult {
  const createdAt = new Date().toISOString()
  const content = texts.join('\n\n')
  const message = { id: randomUUID(), role: 'assistant', content, createdAt, toolCallsUsed } as const
  return { message, toolCallsUsed, ...flags }
}
