import type { QuartzMillBridge } from '../../../shared/contract'

/** A back end with several workspaces, of which "client" is shown first. Its answers learn which one is asked. */
export function openWorkspaces(answersOf: (workspaceOf: () => string) => Partial<QuartzMillBridge>) {
  let shown = 'client'
  const bridgeOf = (workspaceOf: () => string): QuartzMillBridge =>
    ({ inWorkspace: (id = shown) => bridgeOf(() => id), ...answersOf(workspaceOf) }) as QuartzMillBridge
  return {
    bridge: bridgeOf(() => shown),
    show(workspaceId: string) {
      shown = workspaceId
    },
  }
}
