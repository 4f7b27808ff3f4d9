import { followWhileSeen } from '../foundation/followWhileSeen'
import type { AppActions } from './actions'
import { guardUnsaved } from './guardUnsaved'
import { holdPage } from './holdPage'
import { installShortcuts } from './installShortcuts'
import type { AppStore } from './state/appStore'
import { awaitsSync } from './state/derive'
import { followSelection } from './state/followSelection'
import { gatherGitLabProgress, gatherJiraProgress } from './sync/gatherProgress'

/** Ties the store to what is outside of it: the back end's news, the document and the keyboard. */
export function connectPage(store: AppStore, actions: AppActions): () => void {
  const { bridge } = store
  // The steps of a sync that was begun here come before its answer. If they waited, they would take its place.
  const isUrgent = () => awaitsSync(store.get())
  const ends = [
    store.subscribe(({ preferences }, previous) => {
      if (!preferences || preferences === previous.preferences) return
      const { dataset } = document.documentElement
      dataset.theme = preferences.theme
      // At the next start, last-theme.js shows it before the preferences are read.
      localStorage.setItem('quartzmill.theme', preferences.theme)
      dataset.font = preferences.font
    }),
    followWhileSeen(bridge.onSyncStatusChanged, actions.takeSyncStatus, { isUrgent }),
    followWhileSeen(bridge.onJiraSyncProgress, actions.takeJiraProgress, {
      gather: gatherJiraProgress,
      isUrgent,
    }),
    followWhileSeen(bridge.onGitLabSyncProgress, actions.takeGitLabProgress, {
      gather: gatherGitLabProgress,
      isUrgent,
    }),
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
