/*
 * Builds a user message with a random id and the current time.
 */
import type { AgentMessage } from '../../../shared/assistant/assistant'

export function writeQuestion(content: string): AgentMessage {
  return { id: crypto.randomUUID(), role: 'user', content, createdAt: new Date().toISOString() }
}
