import { useEffect, useEffectEvent } from 'react'
import { useStateOf } from '../../foundation/useStateOf'
import type { Models } from './useModels'

/**
 * Sends a question as soon as it is known which model to ask. If the list of models couldn't be loaded, it is loaded
 * once more for the question. A question that waits is dropped when another thread is opened.
 */
export function useHeldQuestion<Question extends unknown[]>(
  threadId: string,
  { modelId, loading, message, retry }: Models,
  send: (...question: Question) => void,
) {
  const [held, setHeld] = useStateOf<Question | undefined>(threadId, undefined)
  const sendHeld = useEffectEvent(send)
  useEffect(() => {
    if (!held || loading) return
    setHeld(undefined)
    sendHeld(...held)
  }, [held, loading, setHeld])

  return {
    waiting: held !== undefined,
    ask(...question: Question) {
      if (message) retry()
      if (modelId || !(loading || message)) send(...question)
      else setHeld(question)
    },
  }
}
