import { useEffect, useState } from 'react'
import type { AgentConversation } from '../../../shared/assistant/assistant'
import type { Talk } from '../chat/Talk'
import { MAIN_THREAD } from './askAssistant'

/** The workspace's named conversations, and which thread is open. */
export function useConversations(talk: Talk) {
  const [conversations, setConversations] = useState<AgentConversation[]>([])
  // Whoever opens the panel while an answer is being written has come back for that answer.
  const [threadId, setThreadId] = useState(() => talk.state.turn?.threadId ?? MAIN_THREAD)
  useEffect(() => {
    let current = true
    window.quartzMill.listAgentConversations().then(
      listed => {
        if (current) setConversations(listed)
      },
      () => {},
    )
    return () => {
      current = false
    }
  }, [])

  return {
    conversations,
    threadId,
    open: setThreadId,

    /** Returns whether the conversation was created: the back end may refuse its name. */
    async create(title: string): Promise<boolean> {
      try {
        const created = await window.quartzMill.createAgentConversation(title)
        setConversations(others => [created, ...others])
        setThreadId(created.id)
        return true
      } catch {
        return false
      }
    },

    async remove(conversationId: string): Promise<void> {
      try {
        await window.quartzMill.deleteAgentConversation(conversationId)
      } catch {
        return
      }
      setConversations(all => all.filter(({ id }) => id !== conversationId))
      setThreadId(shown => (shown === conversationId ? MAIN_THREAD : shown))
    },
  }
}
