import { AnswerFiltered } from '../../gateway/gatewayReply'
import { mayPass } from '../../http/errors'

/**
 * Whether to try again to transcribe a recording. A failure that may pass is always worth another try. Any other
 * failure is worth only one, so it isn't if the try before has failed in such a way already.
 */
export function isWorthAnotherTry(failure: unknown, earlierFailure: unknown): boolean {
  if (failure instanceof AnswerFiltered) return false
  return mayPass(failure) || earlierFailure === undefined || mayPass(earlierFailure)
}
