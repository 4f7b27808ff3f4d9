import { expect, test } from 'vitest'
import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { offeredServices } from '../../model/offeredServices'
import { openShell } from '../testing/openShell'

const device = { id: 'desk', label: 'Desk', platform: 'linux' }
const user = { id: 'ada', email: 'ada@acme.example' }
const stateOf = (status: CloudAuthState['status'], values: Partial<CloudAuthState> = {}): CloudAuthState => ({
  status,
  storageMode: 'persistent',
  ...values,
})
const offers = () => ['cloud', 'elevenlabs'].filter(service => offeredServices.has(service))

test('what comes with the account is offered from the sign-in until the sign-out', async () => {
  const signingIn = heldAnswer<CloudAuthState>()
  const { store, actions } = openShell({
    startCloudSignIn: () => signingIn.answer,
    getCloudAuthState: async () => stateOf('signed_in', { device, user }),
    signOutOfCloud: async () => stateOf('signed_out'),
  })
  const signedIn = actions.signInToCloud()
  expect([store.get().cloudAccount?.status, offers()]).toEqual(['awaiting_browser', []])
  // The settings are opened again meanwhile.
  await actions.checkCloudAccount()
  expect(store.get().cloudAccount?.status).toBe('awaiting_browser')
  signingIn.give(stateOf('signed_in', { device }))
  await signedIn
  expect([store.get().cloudAccount?.user, offers()]).toEqual([user, ['cloud', 'elevenlabs']])
  await actions.signOutOfCloud()
  expect([store.get().cloudAccount?.status, offers()]).toEqual(['signed_out', []])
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
  first.give(stateOf('signed_out'))
  await cancelled
  expect(store.get().cloudAccount?.status).toBe('awaiting_browser')
  second.give(stateOf('denied'))
  await next
  expect(store.get().cloudAccount?.status).toBe('denied')
})
