/*
 * Builds one flat object of actions from the separate groups, all working on the same store. Some
 * groups need functions of others, so those are made first and handed over: crossViewActions gets
 * the ticket, doc and scope actions, and several more get the cloud account check or the refresh
 * of GitLab projects.
 */
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId } from '../state/derive'
import { accountActions } from './account'
import { boardMoveActions } from './boardMove'
import { connectionActions } from './connections'
import { crossViewActions } from './crossView'
import { docActions } from './docs'
import { layoutActions } from './layout'
import { mirrorActions } from './mirrors'
import { scopeActions } from './scope'
import { setupSyncActions } from './setupSync'
import { syncActions } from './sync'
import { ticketActions } from './tickets'
import { unsavedActions } from './unsaved'
import { workspaceActions } from './workspaces'

/** All that screens can do. Made once for a store, so every action keeps its identity. */
export function createActions(store: AppStore) {
  const layout = layoutActions(store)
  const sync = syncActions(store)
  const tickets = ticketActions(store)
  const docs = docActions(store)
  const scope = scopeActions(store)
  // Has to come after tickets, docs and scope, whose functions it calls to finish a jump to
  // another screen.
  const requests = crossViewActions(store, { ...tickets, ...docs, ...scope })
  const account = accountActions(store)
  const workspaces = workspaceActions(store, account.checkCloudAccount)
  // With spreads, a later group silently replaces an action of the same name from an earlier one,
  // so names must stay distinct across groups.
  return {
    ...layout,
    ...sync,
    ...tickets,
    ...docs,
    ...requests,
    ...workspaces,
    ...account,
    ...setupSyncActions(store, account.checkCloudAccount),
    ...scope,
    ...mirrorActions(store, sync.refreshGitLabProjects),
    ...connectionActions(store, sync.refreshGitLabProjects),
    ...boardMoveActions(store),
    ...unsavedActions(store, { ...layout, ...scope, ...tickets, ...requests, ...workspaces }),

    /** The settings are those of the workspace shown, so another one is shown first. */
    async manageWorkspace(workspaceId: string) {
      // Awaited, so that the settings open only after the switch has ended.
      if (workspaceId !== activeWorkspaceId(store.get())) await workspaces.handleSelectWorkspace(workspaceId)
      layout.openSettings('workspace')
    },
  }
}

export type AppActions = ReturnType<typeof createActions>
