import type { AgentChatHistoryItem, AgentMessage } from '../../../shared/assistant/assistant'

const LONGEST_HISTORY = 19

/** What is told again with the next question, so that it can refer to it. */
export function historyBefore(messages: readonly AgentMessage[]): AgentChatHistoryItem[] {
  return messages
    .flatMap(({ role, content }) => (role === 'system' ? [] : [{ role, content }]))
    .slice(-LONGEST_HISTORY)
}
