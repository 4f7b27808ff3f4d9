import type { AgentSendMessageInput } from '../../../shared/assistant/assistant'
import type { Talk } from '../chat/Talk'

/** The id of the thread that belongs to no named conversation. */
export const MAIN_THREAD = ''

/** Puts a question to the workspace's assistant. If it fails, its outcome offers to put it again. */
export function askAssistant(talk: Talk, input: AgentSendMessageInput, repeated = false): void {
  const { conversationId, userMessage } = input
  const quartzMill = window.quartzMill.inWorkspace()
  void talk.ask({
    threadId: conversationId ?? MAIN_THREAD,
    message: userMessage,
    stoppedText: 'Stopped. The question is kept in the thread — Retry to ask again.',
    retry: () => askAssistant(talk, input, true),
    async send() {
      // A question that is put again may be stored already, unless it had failed before that.
      const stored = repeated ? await quartzMill.listAgentMessages(conversationId) : []
      const skipPersistUserMessage = stored.some(({ id }) => id === userMessage.id)
      return quartzMill.sendAgentMessage({
        ...input,
        ...(skipPersistUserMessage && { skipPersistUserMessage }),
      })
    },
  })
}
