import './chat.css'
import { type ReactNode, useLayoutEffect } from 'react'
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { AgentMessageBubble } from './AgentMessageBubble'
import { useLatestFirst } from './useLatestFirst'
import { useStayAtEnd } from './useStayAtEnd'

interface ChatThreadProps {
  messages: readonly AgentMessage[]
  /** Stands where the first question will be. */
  welcome: ReactNode
  /** The answer that is being written. */
  pending: ReactNode
}

export function ChatThread({ messages, welcome, pending }: ChatThreadProps) {
  const { ref, goToEnd } = useStayAtEnd()
  const shown = useLatestFirst(messages)
  const question = messages.findLast(({ role }) => role === 'user')
  const started = messages.some(({ role }) => role !== 'system')
  // Whoever asks wants to see the answer, wherever they have been reading.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each question
  useLayoutEffect(goToEnd, [question?.id])
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
    <div ref={ref} className="agent-thread qm-scroll" role="log" aria-label="Conversation" tabIndex={0}>
      <div className="agent-thread__messages">
        {started ? shown.map(message => <AgentMessageBubble key={message.id} message={message} />) : welcome}
        {pending}
      </div>
    </div>
  )
}
