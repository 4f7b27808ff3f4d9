/*
 * Brings the store in line after a provider was connected or disconnected, and stores how often
 * each one syncs. The root gets the new connections first, and the lists that depend on them
 * follow. Nothing is changed on the page if another workspace is open by then.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { moveSprintAiReports } from '../../model/sprintAiReport'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId, readyRoot } from '../state/derive'
import { changeRoot, replaceConnection, rereadConnections, rereadLists } from '../state/reload'
import { savePreferences } from '../state/savePreferences'

type IntervalField = `${'jira' | 'gitlab' | 'confluence'}AutoSyncIntervalSeconds`

export const connectionActions = (store: AppStore, refreshGitLabProjects: () => Promise<void>) => {
  const { get, set, forThisWorkspace, bridge } = store

  /** Fails with what the back end says: the screen that asked shows it. */
  async function disconnect(ask: () => Promise<ConnectionSummary[]>): Promise<boolean> {
    const settle = forThisWorkspace()
    const connections = await ask()
    // False if the workspace was switched during the request. Callers then leave the lists alone,
    // which belong to the other workspace.
    const shown = settle(changeRoot({ connections }))
    if (shown) void rereadConnections(store)
    return shown
  }

  // The field becomes the key: changeJiraInterval(300) sends { jiraAutoSyncIntervalSeconds: 300 }.
  const changeInterval = (field: IntervalField) => (seconds: number) =>
    savePreferences(store, {}, () => bridge.setAgentSettings({ [field]: seconds }))

  return {
    async handleProviderConnected(providerId: string, connection: ConnectionSummary) {
      // Comes before the check of the workspace, so the reports follow their connection even if
      // another workspace is open.
      if (connection.formerId) moveSprintAiReports(connection.formerId, connection.id)
      if (connection.quartzmillWorkspaceId !== activeWorkspaceId(get())) return
      // Has to be found out before the connection is put into the root, where its id would then be
      // present anyway.
      const isRenewed = readyRoot(get())?.connections.some(({ id }) => id === connection.id)
      set(replaceConnection(connection))
      void rereadConnections(store)
      // Only a failure is cleared; a sync that is running keeps its state and message.
      if (providerId === 'jira' && get().syncState === 'error')
        set({ syncState: 'idle', syncMessage: undefined })
      if (providerId === 'gitlab' && get().gitlabSyncState === 'error')
        set({ gitlabSyncState: 'idle', gitlabSyncMessage: undefined })
      // A renewed connection has its lists already, so only a first one gets the hint and the
      // reading.
      if (isRenewed) return
      if (providerId === 'jira') {
        set({ syncMessage: 'Jira connected. Run sync to load projects and tasks.' })
        await rereadLists(store)
      }
      if (providerId === 'gitlab') {
        set({ gitlabSyncMessage: 'GitLab connected. Select projects and run Sync GitLab.' })
        await refreshGitLabProjects()
      }
    },

    async disconnectJira() {
      if (await disconnect(bridge.disconnectJira)) await rereadLists(store)
    },

    async disconnectGitLab() {
      if (await disconnect(bridge.disconnectGitLab)) set({ gitlabProjects: [] })
    },

    async disconnectOpenRouter() {
      await disconnect(bridge.disconnectOpenRouter)
    },

    changeJiraInterval: changeInterval('jiraAutoSyncIntervalSeconds'),
    changeGitLabInterval: changeInterval('gitlabAutoSyncIntervalSeconds'),
    changeConfluenceInterval: changeInterval('confluenceAutoSyncIntervalSeconds'),
  }
}
