import { completeMessage } from '../../development/repositories/mirrorBatch'
import type { AppState } from './appState'

const BECAUSE = 'It ended when another workspace was shown.'

/** What a workspace says, once one comes back to it, of the work that one has cut short by leaving. */
export function describeEndedWork(state: AppState): Partial<AppState> {
  const { syncState, syncNowRunning, gitlabSyncState, mirrorWork } = state
  const { batch } = mirrorWork
  return {
    ...((syncState === 'syncing' || syncNowRunning) && { syncMessage: `Sync stopped. ${BECAUSE}` }),
    ...(gitlabSyncState === 'syncing' && { gitlabSyncMessage: `GitLab sync stopped. ${BECAUSE}` }),
    ...(batch?.phase === 'running' && {
      mirrorWork: {
        working: false,
        message: { kind: 'info', text: `${completeMessage(batch)} ${BECAUSE}` },
      },
    }),
  }
}
