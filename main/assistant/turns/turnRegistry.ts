/** The turn that runs under each key: one for a workspace's assistant, one for each brainstorm. */
const controllersByKey = new Map<string, AbortController>()

/** Ends the turn that still runs under the key, and returns the signal of the new one. */
export function beginAgentTurn(key: string): AbortSignal {
  controllersByKey.get(key)?.abort()
  const controller = new AbortController()
  controllersByKey.set(key, controller)
  return controller.signal
}

/** A newer turn under the same key stays, so that it can still be cancelled. */
export function endAgentTurn(key: string, signal: AbortSignal): void {
  if (controllersByKey.get(key)?.signal === signal) controllersByKey.delete(key)
}

/** Returns whether there was a turn to cancel. */
export function cancelAgentTurn(key: string): boolean {
  const controller = controllersByKey.get(key)
  controller?.abort()
  return controllersByKey.delete(key)
}

/** Ends all turns of a workspace that is deleted, so that no answer is stored for it any more. */
export function cancelWorkspaceTurns(workspaceId: string): void {
  for (const key of [...controllersByKey.keys()]) if (key.startsWith(`${workspaceId}:`)) cancelAgentTurn(key)
}
