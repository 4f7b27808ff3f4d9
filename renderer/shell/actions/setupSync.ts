import {
  type CloudSetupSyncStatus,
  type CloudSyncConflictResolution,
  type CloudWorkspaceAdoption,
  emptyCloudSetup,
} from '../../../shared/cloud/cloudSetupSync'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { rereadSetup } from '../state/reload'

const UNAVAILABLE: CloudSetupSyncStatus = {
  status: 'offline',
  ...emptyCloudSetup,
  message: 'QuartzMill Cloud setup sync is unavailable.',
}

export const setupSyncActions = (store: AppStore, checkAccount: () => Promise<void>) => {
  const { get, set, bridge } = store
  let asked = 0

  /** A session that ended on the way leaves nothing to sync, and a sign-in to offer. */
  async function noticeSessionEnd(): Promise<void> {
    if (get().setupSync?.status === 'signed_out') await checkAccount()
  }

  /** However it ends, the page reads again what may have come from the cloud: its next dialog would save over that. */
  async function sync(ask: () => Promise<CloudSetupSyncStatus>, fallback: string): Promise<void> {
    asked += 1
    const own = asked
    const before = get().setupSync
    set({ setupSync: before && { ...before, status: 'syncing' }, setupSyncFailure: undefined })
    try {
      const setupSync = await ask()
      if (own === asked) set({ setupSync })
    } catch (error) {
      if (own === asked) set({ setupSync: before, setupSyncFailure: failureText(error, fallback) })
    }
    await rereadSetup(store)
    await noticeSessionEnd()
  }

  const syncSetup = () => sync(bridge.syncCloudSetupNow, 'Unable to sync the setup.')

  return {
    syncSetup,

    async checkSetupSync() {
      asked += 1
      const own = asked
      set({ setupSyncFailure: undefined })
      const setupSync = await bridge.getCloudSetupSyncStatus().catch(() => UNAVAILABLE)
      if (own !== asked) return
      set({ setupSync })
      await noticeSessionEnd()
      // Asked while one runs, the back end tells how that one ends.
      if (setupSync.status === 'syncing') await syncSetup()
    },

    adoptSetup: (input: CloudWorkspaceAdoption) =>
      sync(() => bridge.adoptCloudSetupWorkspace(input), 'Unable to set the workspace up in the cloud.'),

    resolveSetupConflict: (input: CloudSyncConflictResolution) =>
      sync(() => bridge.resolveCloudSetupConflict(input), 'Unable to keep this side.'),
  }
}
