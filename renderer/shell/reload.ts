import type { ConnectionSummary } from '../../shared/connections'
import type { AppState, WorkspaceScopedData } from './appState'
import type { AppStore } from './appStore'
import { readyRoot } from './derive'
import { listDocs } from './listDocs'
import { loadWorkspaceScopedData, readLists } from './workspaceLists'

/** The new entry goes first and takes the place of the provider's earlier one. */
export function replaceConnection(connection: ConnectionSummary): (state: AppState) => Partial<AppState> {
  return state => {
    const root = readyRoot(state)
    if (!root) return {}
    const others = root.connections.filter(
      ({ id, providerId }) => id !== connection.id && providerId !== connection.providerId,
    )
    return { root: { ...root, connections: [connection, ...others] } }
  }
}

/**
 * Reads again how the workspace is connected, and which workspaces are. What fails stays as it is shown.
 */
export async function rereadConnections({ bridge, settler }: AppStore): Promise<void> {
  const settle = settler()
  const update = (
    change: Partial<Pick<NonNullable<ReturnType<typeof readyRoot>>, 'connections' | 'workspaces'>>,
  ) =>
    settle(state => {
      const root = readyRoot(state)
      return root ? { root: { ...root, ...change } } : {}
    })
  await Promise.allSettled([
    bridge.listConnections().then(connections => update({ connections })),
    bridge.listWorkspaces().then(workspaces => update({ workspaces })),
  ])
}

/** Replaces lists and nothing else. They keep their content when one of them can't be read. */
export async function rereadLists(
  { bridge, settler }: AppStore,
  names?: readonly (keyof WorkspaceScopedData)[],
): Promise<void> {
  const settle = settler()
  try {
    const lists = names ? await readLists(bridge, names) : await loadWorkspaceScopedData(bridge)
    settle(state => ({ ...lists, ...(lists.docs && listDocs(lists.docs)(state)) }))
  } catch {}
}
