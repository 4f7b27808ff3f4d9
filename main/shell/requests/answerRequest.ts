import type { AppWindow } from '../../../platform'
import { parse } from '../../../shared/parse'
import { type Request, sentRequestSchema } from '../../../shared/request'
import { getDb } from '../../store/database'
import { explainStoreFailure } from '../../store/explainStoreFailure'
import { inWorkspace } from '../../store/workspaces/workspaceContext'
import { getWorkspaceFromDb } from '../../store/workspaces/workspaces'

type Handler = (input: never, caller: AppWindow) => unknown

/**
 * Checks the input before the handler sees it, and the reply where its entry asks for that. Whatever the user
 * switches to meanwhile, the request stays in the workspace for which it was made.
 */
export function answerRequest(
  { channel, input, reply, checksReply }: Request,
  handler: Handler,
  sent: unknown,
  caller: AppWindow,
): Promise<unknown> {
  const { workspaceId, input: given } = parse(sentRequestSchema, sent)
  return inWorkspace(workspaceId, async () => {
    try {
      if (workspaceId && !isAboutWorkspaces(channel) && !getWorkspaceFromDb(workspaceId, getDb()))
        throw new Error('Workspace not found.')
      const answer = await handler(parse(input, given) as never, caller)
      if (checksReply) parse(reply, answer)
      return answer
    } catch (error) {
      throw explainStoreFailure(error)
    }
  })
}

/**
 * Whether the request finds its workspace itself: the page may still show one that is gone, and has to get away from
 * it.
 */
function isAboutWorkspaces(channel: string): boolean {
  return channel.startsWith('app:') || channel.startsWith('workspaces:')
}
