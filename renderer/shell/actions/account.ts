import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'

export const accountActions = ({ get, set, bridge }: AppStore) => {
  let asked = 0

  function take(cloudAccount: CloudAuthState) {
    set({ cloudAccount, ...(cloudAccount.status !== 'signed_in' && { setupSync: undefined }) })
  }

  /** Shows `status` until the answer is there. Only what was asked last counts: a cancelled sign-in ends late. */
  async function change(
    status: CloudAuthState['status'] | undefined,
    ask: () => Promise<CloudAuthState>,
    failed: CloudAuthState['status'] = 'error',
    fallback?: string,
  ): Promise<CloudAuthState | undefined> {
    asked += 1
    const own = asked
    const storageMode = get().cloudAccount?.storageMode ?? 'session-only'
    if (status) take({ status, storageMode })
    const answer = await ask().catch(
      (error): CloudAuthState => ({
        status: failed,
        storageMode,
        message: fallback ?? failureText(error, 'QuartzMill could not finish signing in.'),
      }),
    )
    if (own !== asked) return undefined
    take(answer)
    return answer
  }

  const check = () =>
    change(undefined, bridge.getCloudAuthState, 'offline', 'QuartzMill Cloud is unavailable.')

  return {
    async checkCloudAccount() {
      const { status } = get().cloudAccount ?? {}
      // A sign-in that waits tells by itself how it ended.
      if (status !== 'requesting' && status !== 'awaiting_browser') await check()
    },

    async signInToCloud() {
      const ended = await change('awaiting_browser', bridge.startCloudSignIn)
      // Only now is it known whose account it is.
      if (ended?.status === 'signed_in') await check()
    },

    async cancelCloudSignIn() {
      await change(undefined, bridge.cancelCloudSignIn)
    },

    async signOutOfCloud() {
      await change('requesting', bridge.signOutOfCloud)
    },
  }
}
