/*
 * Checks the cloud account in the store while sign-ins are under way. The answers are held back,
 * so that other actions can run before a sign-in ends, and the store is read between the steps.
 */
import { expect, test } from 'vitest'
import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { isSignedInToCloud } from '../state/derive'
import { openShell } from '../testing/openShell'

const device = { id: 'desk', label: 'Desk', platform: 'linux' }
const user = { id: 'ada', email: 'ada@acme.example' }
const stateOf = (status: CloudAuthState['status'], values: Partial<CloudAuthState> = {}): CloudAuthState => ({
  status,
  storageMode: 'persistent',
  ...values,
})

test('somebody is signed in from the approval until the sign-out', async () => {
  const signingIn = heldAnswer<CloudAuthState>()
  const { store, actions } = openShell({
    startCloudSignIn: () => signingIn.answer,
    getCloudAuthState: async () => stateOf('signed_in', { device, user }),
    signOutOfCloud: async () => stateOf('signed_out'),
  })
  const account = () => {
    const { status, user } = store.get().cloudAccount!
    return [status, user, isSignedInToCloud(store.get())]
  }
  const signedIn = actions.signInToCloud()
  expect(account()).toEqual(['awaiting_browser', undefined, false])
  // The settings are opened again meanwhile.
  await actions.checkCloudAccount()
  // The check has to return without asking: its stub would have said 'signed_in' at once, before
  // the approval.
  expect(store.get().cloudAccount?.status).toBe('awaiting_browser')
  // This answer names no user, so the one expected below can only come from the check that follows
  // a successful sign-in.
  signingIn.give(stateOf('signed_in', { device }))
  await signedIn
  expect(account()).toEqual(['signed_in', user, true])
  await actions.signOutOfCloud()
  expect(account()).toEqual(['signed_out', undefined, false])
})

test('a sign-in that was cancelled ends late, and does not end the next one', async () => {
  const first = heldAnswer<CloudAuthState>()
  const second = heldAnswer<CloudAuthState>()
  const answers = [first.answer, second.answer]
  const { store, actions } = openShell({
    startCloudSignIn: () => answers.shift()!,
    cancelCloudSignIn: async () => stateOf('signed_out'),
  })
  const cancelled = actions.signInToCloud()
  await actions.cancelCloudSignIn()
  const next = actions.signInToCloud()
  // The first sign-in was request 1, the cancellation 2 and the next sign-in 3. An answer to
  // request 1 no longer counts, so the status stays as the third request set it.
  first.give(stateOf('signed_out'))
  await cancelled
  expect(store.get().cloudAccount?.status).toBe('awaiting_browser')
  second.give(stateOf('denied'))
  await next
  expect(store.get().cloudAccount?.status).toBe('denied')
})
