import type { AgentChatHistoryItem, AgentMessage } from '../../../shared/assistant/assistant'

const LONGEST_HISTORY = 19

/** The earlier messages that are sent along with the next question, so that it can refer to them. */
export function historyBefore(messages: readonly AgentMessage[]): AgentChatHistoryItem[] {
  return messages
    .flatMap(({ role, content }) => (role === 'system' ? [] : [{ role, content }]))
    .slice(-LONGEST_HISTORY)
}
