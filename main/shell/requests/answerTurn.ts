import type { AppWindow } from '../../../platform'
import { assistantEvents } from '../../../shared/assistant/assistant'
import type { TurnOptions } from '../../assistant/turns/TurnTalk'
import { beginAgentTurn, endAgentTurn } from '../../assistant/turns/turnRegistry'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { progressOf } from '../workspaces/shownWorkspace'

/** Each workspace has turns of its own under the keys that the page knows. */
export const turnRegistryKey = (turnKey: string) => `${getActiveWorkspaceId()}:${turnKey}`

/** Runs a turn in place of the one that still runs under its key, and tells the page that asked how it gets on. */
export async function answerTurn<Result>(
  turnKey: string,
  caller: AppWindow,
  run: (options: TurnOptions) => Promise<Result>,
): Promise<Result> {
  const key = turnRegistryKey(turnKey)
  const tell = progressOf(getActiveWorkspaceId(), [caller])
  const signal = beginAgentTurn(key)
  const onProgress: TurnOptions['onProgress'] = progress =>
    tell(assistantEvents.agentTurnProgress, { turnKey, progress })
  try {
    return await run({ signal, onProgress })
  } finally {
    endAgentTurn(key, signal)
  }
}
