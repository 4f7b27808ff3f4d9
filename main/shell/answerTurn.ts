import type { AppWindow } from '../../platform'
import { assistantEvents } from '../../shared/assistant'
import type { TurnOptions } from '../assistant/turns/runTurn'
import { beginAgentTurn, endAgentTurn } from '../assistant/turns/turnRegistry'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'
import { peekActiveWorkspaceId } from '../store/workspaces/workspaceContext'
import { pushEvent } from './pushEvent'

/** Each workspace has turns of its own under the keys that the page knows. */
export const turnRegistryKey = (turnKey: string) => `${getActiveWorkspaceId()}:${turnKey}`

/** Runs a turn in place of the one that still runs under its key, and tells the page that asked how it gets on. */
export async function answerTurn<Result>(
  turnKey: string,
  caller: AppWindow,
  run: (options: TurnOptions) => Promise<Result>,
): Promise<Result> {
  const key = turnRegistryKey(turnKey)
  const workspaceId = getActiveWorkspaceId()
  const signal = beginAgentTurn(key)
  const onProgress: TurnOptions['onProgress'] = progress => {
    // Another workspace's page would show this one's answer.
    if (peekActiveWorkspaceId() === workspaceId)
      pushEvent(assistantEvents.agentTurnProgress, { turnKey, progress }, [caller])
  }
  try {
    return await run({ signal, onProgress })
  } finally {
    endAgentTurn(key, signal)
  }
}
