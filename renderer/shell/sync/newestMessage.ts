import type { AppState } from '../state/appState'
import { syncBusy } from '../state/derive'

/**
 * What runs speaks for itself. Afterwards the reason of a failure says more than the last step before it: the page's
 * own, unless another sync has begun since, else that of the provider which needs attention.
 */
export function newestMessage(state: AppState, failure: string | undefined): string | undefined {
  const { syncState, syncMessage, syncProgress, gitlabSyncState, gitlabSyncMessage } = state
  if (gitlabSyncState === 'syncing' && syncState !== 'syncing') return gitlabSyncMessage
  const isOwnFailure = syncState === 'error' && !syncProgress
  return isOwnFailure || syncBusy(state) ? syncMessage : (failure ?? syncMessage)
}
