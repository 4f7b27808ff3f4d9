/*
 * Draws the account panel in a real browser with mocked actions, and checks its text, its buttons
 * and its keyboard focus. The panel keeps no account of its own, so each test moves it on by
 * drawing it again with another one. The paragraph "Setup sync" stands in for the panel's
 * children, so its presence tells whether they are shown.
 */
import '../foundation/look/index.css'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import { draw, host } from '../foundation/testing/draw'
import { SettingsAccountPanel } from './SettingsAccountPanel'

const run = { onSignIn: vi.fn(), onCancel: vi.fn(), onSignOut: vi.fn() }
/** Answers later, as the shell's action does. */
const onOpen = vi.fn(async () => {})
const show = (account?: CloudAuthState) =>
  draw(
    <SettingsAccountPanel account={account} onOpen={onOpen} {...run}>
      <p>Setup sync</p>
    </SettingsAccountPanel>,
  )
const buttons = () => [...host.querySelectorAll('button')].map(({ textContent }) => textContent)

test('an account is asked for when its tab opens, which can be left again', () => {
  show()
  // The whole text is compared, which also proves that the children and the note on revoking
  // desktops stay away while the account is unknown. The leading space is the one between the
  // spinner and the words.
  expect([host.textContent, onOpen.mock.calls.length]).toEqual([' Checking QuartzMill Cloud…', 1])
  // Drawing something else unmounts the panel. This would fail if its effect returned the promise
  // of `onOpen`, because React calls what an effect returns as its cleanup.
  draw(<p>Another tab</p>)
  expect(host.textContent).toBe('Another tab')
})

test.each<[CloudAuthState, string[], string]>([
  [{ status: 'signed_out', storageMode: 'persistent' }, ['Sign in through QuartzMill Cloud'], 'Connect this'],
  [
    { status: 'awaiting_browser', storageMode: 'persistent' },
    ['Waiting for browser approval', 'Cancel'],
    'Connect this',
  ],
  [
    { status: 'expired', storageMode: 'session-only' },
    ['Sign in through QuartzMill Cloud'],
    'The approval code expired. Start a new sign-in.',
  ],
  [
    { status: 'expired', storageMode: 'persistent', message: 'Your session has ended. Sign in again.' },
    ['Sign in through QuartzMill Cloud'],
    'Your session has ended. Sign in again.',
  ],
  [
    { status: 'signed_in', storageMode: 'session-only' },
    ['Manage cloud connections', 'Sign out on this desktop'],
    'Session storage: This session only',
  ],
  [
    { status: 'signed_in', storageMode: 'persistent' },
    ['Manage cloud connections', 'Sign out on this desktop'],
    'Session storage: OS protected',
  ],
])('%o', async (account, offered, text) => {
  show(account)
  expect(buttons()).toEqual(offered)
  await expect.element(page.getByText(text)).toBeVisible()
  // The warning hangs on the storage mode alone, so the expired account with "session-only" must
  // show it as well as the one that is signed in.
  expect(host.textContent.includes('will not keep this session')).toBe(account.storageMode === 'session-only')
  expect(host.textContent.includes('Setup sync')).toBe(account.status === 'signed_in')
})

test('the keyboard goes on where a pressed button was', async () => {
  // The next status is drawn while the key press is still being handled, so the focused button
  // disappears under the keyboard, as it may in use.
  run.onSignIn.mockImplementationOnce(() => show({ status: 'awaiting_browser', storageMode: 'persistent' }))
  show({ status: 'denied', storageMode: 'persistent' })
  const signIn = page.getByRole('button', { name: 'Sign in' })
  signIn.element().focus()
  await userEvent.keyboard('{Enter}')
  // "Waiting for browser approval" comes first in the row but is busy, so "Cancel" is the first
  // button that can take the focus.
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toHaveFocus()
})
