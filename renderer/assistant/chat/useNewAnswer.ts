import { type RefObject, useEffect, useState } from 'react'
import type { AgentMessage } from '../../../shared/assistant/assistant'

/** The text of the last message as it is shown, if it is an answer that came while the thread was open. */
export function useNewAnswer(thread: RefObject<HTMLElement | null>, messages: readonly AgentMessage[]) {
  const [openedAt] = useState(() => new Date().toISOString())
  const [answer, setAnswer] = useState<string>()
  const last = messages.at(-1)
  const newId = last?.role === 'assistant' && last.createdAt > openedAt ? last.id : undefined
  useEffect(() => {
    const shown = thread.current?.querySelector<HTMLElement>('article:last-of-type')
    // biome-ignore lint/performance/useDomNodeTextContent: its paragraphs would run into each other
    setAnswer(newId && shown?.innerText)
  }, [thread, newId])
  return answer
}
