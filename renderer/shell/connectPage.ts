import { followWhileSeen } from '../foundation/followWhileSeen'
import type { AppActions } from './actions'
import { guardUnsaved } from './guardUnsaved'
import { holdPage } from './holdPage'
import { installShortcuts } from './installShortcuts'
import type { AppStore } from './state/appStore'
import { followSelection } from './state/followSelection'
import { gatherGitLabProgress, gatherJiraProgress } from './sync/gatherProgress'

/** Ties the store to what is outside of it: the back end's news, the document and the keyboard. */
export function connectPage(store: AppStore, actions: AppActions): () => void {
  const { bridge } = store
  const ends = [
    store.subscribe(({ preferences }, previous) => {
      if (!preferences || preferences === previous.preferences) return
      const { dataset } = document.documentElement
      dataset.theme = preferences.theme
      // At the next start, last-theme.js shows it before the preferences are read.
      localStorage.setItem('quartzmill.theme', preferences.theme)
      dataset.font = preferences.font
    }),
    followWhileSeen(bridge.onSyncStatusChanged, actions.takeSyncStatus),
    followWhileSeen(bridge.onJiraSyncProgress, actions.takeJiraProgress, gatherJiraProgress),
    followWhileSeen(bridge.onGitLabSyncProgress, actions.takeGitLabProgress, gatherGitLabProgress),
    bridge.onAgentTurnProgress(actions.learnFirstModel),
    followSelection(store),
    holdPage(store),
    guardUnsaved(store),
    installShortcuts(store, actions),
  ]
  void actions.boot()
  return () => {
    for (const end of ends) end()
  }
}
