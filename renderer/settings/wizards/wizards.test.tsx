/*
 * Drives the provider wizards in a browser page, with spies for the screen's callbacks and fake
 * answers for the back end. The tests follow typing, refusal and retry, the first focus, the
 * scrolling to a failure and the cloud takeover. Where a test needs the back end, `answerWith`
 * comes before `show`.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { connectionOf } from '../../model/testing/connections'
import { answerWith, button, freshPage, show } from '../testing/settingsPage'
import { ProviderConnectionWizard } from './ProviderConnectionWizard'

freshPage()

/**
 * A function, so that each call makes new spies and no count carries over to another test.
 */
const host = () => ({ signedInToCloud: false, onCancel: vi.fn(), onConnected: vi.fn(), onDone: vi.fn() })
const connection = connectionOf('jira')

test('Jira is connected by what was typed, with the keyboard alone, and a failure keeps it', async () => {
  // Refuses once and then succeeds, so the same form goes through a failure and a retry.
  const connectJira = vi
    .fn()
    .mockRejectedValueOnce(
      new Error("Error invoking remote method 'jira:connect': Error: Jira rejected those credentials."),
    )
    .mockResolvedValue(connection)
  answerWith({ connectJira })
  const actions = host()
  const { onCancel, onConnected, onDone } = actions
  show(<ProviderConnectionWizard providerId="jira" workspaceName="Northgate" {...actions} />)
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Connect Jira for Northgate')

  // Nothing is clicked first, as the cursor already stands in the site field. Enter after the
  // email submits nothing, because the empty token keeps the submit button disabled.
  await userEvent.keyboard(' northgate/{Tab}ines{Enter}')
  await expect.element(button('Test & Connect')).toBeDisabled()
  await userEvent.keyboard('{Tab}secret-token{Enter}')
  // What was typed is no e-mail address, so the form's own check leads back to it.
  await expect.element(page.getByLabelText('Email')).toHaveFocus()
  expect(connectJira).not.toHaveBeenCalled()

  await userEvent.keyboard('{End}@northgate.example{Enter}')
  // The pattern is anchored at both ends: the prefix that names the remote method has to be gone,
  // which a plain string would not prove.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Jira rejected those credentials\.$/)
  // The space and the slash around the site are expected unchanged.
  const typed = { site: ' northgate/', email: 'ines@northgate.example', apiToken: 'secret-token' }
  expect(connectJira.mock.calls).toEqual([[typed]])
  expect(onConnected).not.toHaveBeenCalled()

  // Escape must neither close the wizard nor lose the input, so the Enter after it can submit the
  // same values again.
  await userEvent.keyboard('{Escape}{Enter}')
  await expect.element(page.getByText('Jira connection verified and saved.')).toBeVisible()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  expect(onConnected.mock.calls).toEqual([[connection]])
  // The button below the success message has taken the focus, so Enter presses it.
  await userEvent.keyboard('{Enter}')
  expect([onDone.mock.calls.length, onCancel.mock.calls.length]).toEqual([1, 0])
})

test.each([
  { providerId: 'jira', address: 'Jira site', token: 'API token' },
  { providerId: 'gitlab', address: 'GitLab host', token: 'Personal access token' },
])('a new token for $providerId is asked for at once only where it was synced', async fields => {
  const { providerId, address, token } = fields
  // Each provider is shown twice: without a sync time the address has the focus, with one the
  // token has it.
  for (const [lastSyncedAt, focused] of [
    [undefined, address],
    ['2026-03-01T12:00:00.000Z', token],
  ]) {
    const renewed = { ...connectionOf(providerId), baseUrl: 'https://stranger.example', lastSyncedAt }
    // The key differs between the two rounds, so React mounts a new wizard. The focus is only set
    // on mounting, and a reused one would keep the old field.
    show(<ProviderConnectionWizard key={focused} providerId={providerId} renewed={renewed} {...host()} />)
    await expect.element(page.getByLabelText(focused!)).toHaveFocus()
  }
})

test('on a zoomed page, too, one sees why a token was refused, each time', async () => {
  // In a window this small the form is longer than its dialog, so the failure below the fields
  // starts out of sight.
  await page.viewport(560, 360)
  answerWith({ connectGitLab: () => Promise.reject(new Error('GitLab rejected that token.')) })
  show(<ProviderConnectionWizard providerId="gitlab" {...host()} />)
  const token = page.getByLabelText('Personal access token')
  await token.fill('glpat-old')
  // The second round shows that each failure is scrolled to, not just the first. The body is
  // scrolled back to the top in between, and the focus stays on the token, so Enter works again.
  for (let tries = 0; tries < 2; tries += 1) {
    await userEvent.keyboard('{Enter}')
    await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 0.9 })
    await expect.element(token).toHaveFocus()
    document.querySelector('.qm-dialog__body')?.scrollTo(0, 0)
    await expect.element(page.getByRole('alert')).not.toBeInViewport()
  }
})

test('an empty key is for the back end to refuse', async () => {
  // An error with an empty message leaves the wizard's own fallback text to be shown.
  const connectOpenRouter = vi.fn().mockRejectedValue(new Error(''))
  answerWith({ connectOpenRouter })
  show(<ProviderConnectionWizard providerId="openrouter" {...host()} />)
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Unable to connect OpenRouter.')
  expect(connectOpenRouter.mock.calls).toEqual([[{ apiKey: '' }]])
})

test('a cloud connection is taken over once it is agreed to', async () => {
  const late = heldAnswer<typeof connection>()
  // Three calls are answered in turn: a refusal, a connection, and one held back until
  // `late.give`. The cancelled try uses none of them up.
  const adoptCloudGitLab = vi
    .fn()
    .mockRejectedValueOnce(new Error(''))
    .mockResolvedValueOnce(connection)
    .mockReturnValue(late.answer)
  answerWith({ adoptCloudGitLab })
  const actions = { ...host(), signedInToCloud: true }
  show(<ProviderConnectionWizard providerId="gitlab" {...actions} />)
  const adopt = async (answer: string) => {
    await button('Use connected cloud GitLab').click()
    // The form has a Cancel button too. The question's button comes later in the page, hence
    // `last`.
    await button(answer).last().click()
  }
  await adopt('Cancel')
  expect(adoptCloudGitLab).not.toHaveBeenCalled()

  await adopt('Use cloud GitLab')
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('The cloud-managed GitLab connection could not be verified.')
  await adopt('Use cloud GitLab')
  // The spy doesn't close anything, so the wizard is still there for the third takeover.
  await expect.poll(() => actions.onDone).toHaveBeenCalledOnce()
  expect(actions.onConnected.mock.calls).toEqual([[connection]])

  // Closed while it is being verified: the connection still counts, but another wizard may be open by now.
  await adopt('Use cloud GitLab')
  await expect.element(button('Verifying cloud access…')).toBeDisabled()
  // Replaces the GitLab wizard while its takeover is still waiting, which unmounts it.
  show(<ProviderConnectionWizard providerId="jira" {...actions} />)
  late.give(connection)
  await expect.poll(() => actions.onConnected).toHaveBeenCalledTimes(2)
  // Still the one call from the second takeover, although `onConnected` has been called twice by
  // now.
  expect(actions.onDone).toHaveBeenCalledOnce()
})
