import { AnswerFiltered } from '../../gateway/gatewayReply'
import { mayPass } from '../../http/errors'

/** What may pass is tried for as long as somebody asks, anything else once more. `before` is how the last try failed. */
export function isWorthAnotherTry(failure: unknown, before: unknown): boolean {
  if (failure instanceof AnswerFiltered) return false
  return mayPass(failure) || before === undefined || mayPass(before)
}
