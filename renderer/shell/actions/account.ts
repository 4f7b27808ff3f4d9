import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'

interface AccountChange {
  ask: () => Promise<CloudAuthState>
  /** The status that is shown until the answer is there. */
  meanwhile?: CloudAuthState['status']
  /** What a failure is shown as, unless it tells by itself. */
  failure?: Pick<CloudAuthState, 'status' | 'message'>
}

export const accountActions = ({ get, set, bridge }: AppStore) => {
  let asked = 0

  function take(cloudAccount: CloudAuthState) {
    set({ cloudAccount, ...(cloudAccount.status !== 'signed_in' && { setupSync: undefined }) })
  }

  /** Only what was asked last counts: a cancelled sign-in ends late. */
  async function change({ ask, meanwhile, failure }: AccountChange): Promise<CloudAuthState | undefined> {
    asked += 1
    const own = asked
    const storageMode = get().cloudAccount?.storageMode ?? 'session-only'
    if (meanwhile) take({ status: meanwhile, storageMode })
    const answer = await ask().catch(
      (error): CloudAuthState => ({
        storageMode,
        status: 'error',
        message: failureText(error, 'QuartzMill could not finish signing in.'),
        ...failure,
      }),
    )
    if (own !== asked) return undefined
    take(answer)
    return answer
  }

  const check = () =>
    change({
      ask: bridge.getCloudAuthState,
      failure: { status: 'offline', message: 'QuartzMill Cloud is unavailable.' },
    })

  return {
    async checkCloudAccount() {
      const { status } = get().cloudAccount ?? {}
      // A sign-in that waits tells by itself how it ended.
      if (status !== 'requesting' && status !== 'awaiting_browser') await check()
    },

    async signInToCloud() {
      const ended = await change({ ask: bridge.startCloudSignIn, meanwhile: 'awaiting_browser' })
      // Only now is it known whose account it is.
      if (ended?.status === 'signed_in') await check()
    },

    async cancelCloudSignIn() {
      await change({ ask: bridge.cancelCloudSignIn })
    },

    async signOutOfCloud() {
      await change({ ask: bridge.signOutOfCloud, meanwhile: 'requesting' })
    },
  }
}
