import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { AppState, ReadyRoot, WorkspaceScopedData } from './appState'
import type { AppStore } from './appStore'
import { activeWorkspaceId, readyRoot } from './derive'
import { listDocs } from './listDocs'
import { loadWorkspaceScopedData, readLists } from './workspaceLists'

type ListName = keyof WorkspaceScopedData

/** A change of what the ready page stands on; nothing while there is none. */
export function changeRoot(
  change: Partial<ReadyRoot> | ((root: ReadyRoot) => Partial<ReadyRoot>),
): (state: AppState) => Partial<AppState> {
  return state => {
    const root = readyRoot(state)
    if (!root) return {}
    return { root: { ...root, ...(typeof change === 'function' ? change(root) : change) } }
  }
}

/** Puts a connection first, in place of the provider's earlier one. */
export function replaceConnection(connection: ConnectionSummary): (state: AppState) => Partial<AppState> {
  return changeRoot(({ connections }) => {
    const others = connections.filter(
      ({ id, providerId }) => id !== connection.id && providerId !== connection.providerId,
    )
    return { connections: [connection, ...others] }
  })
}

/** Reads again how the workspace is connected, and which workspaces are. What fails stays as it is shown. */
export async function rereadConnections({ bridge, forThisWorkspace }: AppStore): Promise<void> {
  const settle = forThisWorkspace()
  await Promise.allSettled([
    bridge.listConnections().then(connections => settle(changeRoot({ connections }))),
    bridge.listWorkspaces().then(workspaces => settle(changeRoot({ workspaces }))),
  ])
}

/**
 * Takes what may have come from the account's other computers: workspaces, preferences and lists. A change that is made
 * while they are read isn't in them, so they are read again.
 */
export async function rereadSetup(store: AppStore, names?: readonly ListName[]): Promise<void> {
  const { get, bridge, forThisWorkspace } = store
  const settle = forThisWorkspace()
  const before = get().preferences
  try {
    const [payload, lists] = await Promise.all([
      bridge.bootstrap(),
      names ? readLists(bridge, names) : loadWorkspaceScopedData(bridge),
    ])
    const { activeWorkspace, workspaces, connections, preferences } = payload
    if (activeWorkspace.id !== activeWorkspaceId(get())) return
    if (get().preferences !== before) return rereadSetup(store, names)
    settle(state => ({
      ...changeRoot({ activeWorkspace, workspaces, connections })(state),
      preferences,
      ...lists,
      ...(lists.docs && listDocs(lists.docs)(state)),
    }))
  } catch {}
}

/** Replaces lists and nothing else. They keep their content when one of them can't be read. */
export async function rereadLists(
  { bridge, forThisWorkspace }: AppStore,
  names?: readonly ListName[],
): Promise<void> {
  const settle = forThisWorkspace()
  try {
    const lists = names ? await readLists(bridge, names) : await loadWorkspaceScopedData(bridge)
    settle(state => ({ ...lists, ...(lists.docs && listDocs(lists.docs)(state)) }))
  } catch {}
}
