import type { AppWindow } from '../../platform'
import { parse } from '../../shared/parse'
import type { Request } from '../../shared/request'
import { explainStoreFailure } from '../store/explainStoreFailure'
import { inActiveWorkspace } from '../store/workspaces/workspaceContext'

type Handler = (input: never, caller: AppWindow) => unknown

/**
 * Checks the input before the handler sees it, and the reply where its entry asks for that. Whatever the user
 * switches to meanwhile, the request stays in the workspace in which it was made.
 */
export function answerRequest(
  { input, reply, checksReply }: Request,
  handler: Handler,
  sent: unknown,
  caller: AppWindow,
): Promise<unknown> {
  return inActiveWorkspace(async () => {
    try {
      const answer = await handler(parse(input, sent) as never, caller)
      if (checksReply) parse(reply, answer)
      return answer
    } catch (error) {
      throw explainStoreFailure(error)
    }
  })
}
