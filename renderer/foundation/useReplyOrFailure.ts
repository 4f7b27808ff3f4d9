import { failureText } from './failureText'
import { type ReplyOptions, useNewestReply } from './useNewestReply'

interface Answer<Reply> {
  reply?: Reply
  failure?: string
}

/**
 * `useNewestReply` for what has to be explained when it doesn't come; neither is there while it is on its way. With
 * `keepLast`, the last answer stands beside the failure of the next.
 */
export function useReplyOrFailure<Question, Reply>(
  question: Question | undefined,
  ask: (question: Question) => Promise<Reply>,
  fallback: string,
  options: ReplyOptions = {},
): Answer<Reply> {
  const answer: Answer<Reply> | undefined = useNewestReply(
    question,
    async (asked: Question): Promise<Answer<Reply>> => {
      try {
        return { reply: await ask(asked) }
      } catch (error) {
        return { reply: options.keepLast ? answer?.reply : undefined, failure: failureText(error, fallback) }
      }
    },
    options,
  )
  return answer ?? {}
}
