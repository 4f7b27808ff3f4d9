import { useEffect, useEffectEvent, useState } from 'react'

export interface ReplyOptions {
  /** Shows the last answer until the next one is there, also when a question fails in between. */
  keepLast?: boolean
}

/**
 * The answer to the question that is asked now: undefined until it arrives, after a failure, and without a
 * question. Answers to earlier questions are dropped. A question is asked anew when it is another value, so
 * records that are made while rendering don't serve as questions.
 */
export function useNewestReply<Question, Reply>(
  question: Question | undefined,
  ask: (question: Question) => Promise<Reply>,
  { keepLast = false }: ReplyOptions = {},
): Reply | undefined {
  const [answer, setAnswer] = useState<{ question: Question; reply: Reply }>()
  const askNow = useEffectEvent(ask)
  const onFailure = useEffectEvent(() => {
    if (!keepLast) setAnswer(undefined)
  })
  useEffect(() => {
    if (question === undefined) return setAnswer(undefined)
    let current = true
    askNow(question).then(
      reply => {
        if (current) setAnswer({ question, reply })
      },
      () => {
        if (current) onFailure()
      },
    )
    return () => {
      current = false
    }
  }, [question])
  if (!answer || question === undefined) return undefined
  return keepLast || answer.question === question ? answer.reply : undefined
}
