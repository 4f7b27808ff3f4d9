import { actionLabel } from '../../development/repositories/mirrorBatch'
import type { AppState } from './appState'

const endedText = (work: string) => `${work} ended when another workspace was shown.`

/**
 * What a workspace says, once one comes back to it, of the work that one has cut short by leaving. Syncs are stopped as
 * soon as one sets out, a batch goes on until one has left.
 */
export function describeEndedWork(settingOut: AppState, left: AppState): Partial<AppState> {
  const { syncState, syncNowRunning, gitlabSyncState } = settingOut
  const { batch } = left.mirrorWork
  return {
    ...((syncState === 'syncing' || syncNowRunning) && { syncMessage: endedText('The sync') }),
    ...(gitlabSyncState === 'syncing' && { gitlabSyncMessage: endedText('The GitLab sync') }),
    ...(batch?.phase === 'running' && {
      mirrorWork: {
        working: false,
        // The one it was at is still finished, so how many there were isn't known yet.
        message: { kind: 'info', text: endedText(actionLabel(batch.action, 'running')) },
      },
    }),
  }
}
