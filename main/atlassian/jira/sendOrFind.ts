import type { Site } from '../../http/accessSource'
import { AnswerLost } from '../../http/errors'
import { serviceTime } from '../../http/serviceTime'

/**
 * Sends what must not go out twice. When no answer comes, `find` looks for what may have arrived, and what it finds
 * counts as the answer: told of a failure, people would send it again. If it finds nothing, they are given the advice.
 */
export async function sendOrFind<Result>(
  site: Site,
  send: () => Promise<Result>,
  find: (sentAt: string) => Promise<Result | undefined>,
  advice: string,
): Promise<Result> {
  const sentAt = serviceTime(site)
  try {
    return await send()
  } catch (error) {
    if (!(error instanceof AnswerLost)) throw error
    const found = await find(sentAt).catch(() => undefined)
    if (found !== undefined) return found
    throw new AnswerLost(`Jira did not answer. ${advice}`, { cause: error })
  }
}
