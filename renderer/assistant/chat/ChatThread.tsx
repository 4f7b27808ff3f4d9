import './chat.css'
import { type ReactNode, useLayoutEffect } from 'react'
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { AgentMessageBubble } from './AgentMessageBubble'
import { THINKING } from './Talk'
import { useLatestFirst } from './useLatestFirst'
import { useNewAnswer } from './useNewAnswer'
import { useStayAtEnd } from './useStayAtEnd'

interface ChatThreadProps {
  messages: readonly AgentMessage[]
  /** Shown until the first question is asked. */
  welcome: ReactNode
  /** The answer that is being written. */
  pending: ReactNode
}

export function ChatThread({ messages, welcome, pending }: ChatThreadProps) {
  const { ref, goToEnd } = useStayAtEnd()
  const shown = useLatestFirst(messages)
  const question = messages.findLast(({ role }) => role === 'user')
  const answer = useNewAnswer(ref, messages)
  const started = messages.some(({ role }) => role !== 'system')
  // Whoever asks wants to see the answer, wherever they have been reading.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs again with each question
  useLayoutEffect(goToEnd, [question?.id])
  return (
    <>
      {/* A live log would be read out from its beginning whenever it is opened. */}
      <div
        ref={ref}
        className="agent-thread qm-scroll"
        role="log"
        aria-live="off"
        aria-label="Conversation"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
        tabIndex={0}
      >
        <div className="agent-thread__messages">
          {started
            ? shown.map(message => <AgentMessageBubble key={message.id} message={message} />)
            : welcome}
          {pending}
        </div>
      </div>
      <SpokenNews text={pending ? THINKING : answer} />
    </>
  )
}
