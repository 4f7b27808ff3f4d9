import { useEffect, useEffectEvent, useState } from 'react'

/**
 * The answer to the question that is asked now: undefined until it arrives, after a failure, and without a
 * question. Answers to earlier questions are dropped. A question is asked anew when it is another value, so
 * records that are made while rendering don't serve as questions.
 */
export function useNewestReply<Question, Reply>(
  question: Question | undefined,
  ask: (question: Question) => Promise<Reply>,
): Reply | undefined {
  const [answer, setAnswer] = useState<{ question: Question; reply: Reply }>()
  const askNow = useEffectEvent(ask)
  useEffect(() => {
    if (question === undefined) return
    let current = true
    askNow(question).then(
      reply => {
        if (current) setAnswer({ question, reply })
      },
      () => {
        if (current) setAnswer(undefined)
      },
    )
    return () => {
      current = false
    }
  }, [question])
  return answer && answer.question === question ? answer.reply : undefined
}
