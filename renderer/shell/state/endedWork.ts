import { actionLabel } from '../../development/repositories/mirrorBatch'
import type { AppState } from './appState'

const endedText = (work: string) => `${work} ended when another workspace was shown.`

/**
 * What a workspace tells, once somebody comes back to it, of the work that ended when it was left. Syncs are stopped
 * when the switch to another workspace begins, and a batch of repositories when it ends: `last` is the state just before.
 */
export function describeEndedWork(beforeSwitch: AppState, last: AppState): Partial<AppState> {
  const { syncState, syncNowRunning, gitlabSyncState } = beforeSwitch
  const { batch } = last.mirrorWork
  return {
    ...((syncState === 'syncing' || syncNowRunning) && { syncMessage: endedText('The sync') }),
    ...(gitlabSyncState === 'syncing' && { gitlabSyncMessage: endedText('The GitLab sync') }),
    ...(batch?.phase === 'running' && {
      mirrorWork: {
        working: false,
        // The repository that it was at is still finished, so it can't be said yet how many were.
        message: { kind: 'info', text: endedText(actionLabel(batch.action, 'running')) },
      },
    }),
  }
}
