import type { AppState } from './appState'
import type { AppStore } from './appStore'

/**
 * Waits until the shown workspace has all of its lists. Those that are still on their way were perhaps read before a
 * change, and would undo it.
 */
export async function untilListed({ get, subscribe }: AppStore): Promise<void> {
  while (!isListed(get()))
    await new Promise<void>(resolve => {
      const end = subscribe(() => {
        end()
        resolve()
      })
    })
}

function isListed({ root, workspaceSwitchState, ticketsToCome }: AppState): boolean {
  return root.status === 'ready' && workspaceSwitchState === 'idle' && !ticketsToCome
}
