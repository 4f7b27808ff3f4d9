/*
 * Drives the settings window in a browser through renaming, exporting and deleting a workspace,
 * making and removing connections, and choosing a theme. The tests start from the props in
 * quietSettings and replace just the data and handlers they are about. Calling show again stands
 * for new props that arrive while the window is open. Where the time before an answer matters,
 * heldAnswer keeps the handler's promise open until give is called.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { heldAnswer, settled } from '../foundation/testing/heldAnswer'
import { connectionOf } from '../model/testing/connections'
import { SettingsModal } from './SettingsModal'
import { answerWith, button, freshPage, quietSettings, show } from './testing/settingsPage'

freshPage()

const client = { id: 'client', name: 'Client', slug: 'client' }
/**
 * Both go by the name "Client", so the cases of deletion differ by id and by how many workspaces
 * there are.
 */
const listed = ['default', 'northgate'].map(id => ({
  ...client,
  id,
  jiraConnected: id === 'northgate',
  gitlabConnected: false,
  openRouterConnected: false,
  elevenLabsConnected: true,
}))
const nameField = () => page.getByLabelText('Workspace name')

test('a workspace is renamed only to another name, and the news stays with it', async () => {
  const saved = heldAnswer<void>()
  // The first call fails without a message, which brings up the general text. The second stays
  // pending until saved.give().
  const onRenameWorkspace = vi.fn().mockRejectedValueOnce(new Error('')).mockReturnValue(saved.answer)
  show(
    <SettingsModal
      {...quietSettings}
      connections={[connectionOf('elevenlabs'), connectionOf('jira')]}
      onRenameWorkspace={onRenameWorkspace}
    />,
  )
  // The services have an order of their own here: ElevenLabs is passed first but named second.
  await expect.element(page.getByText('Jira, ElevenLabs')).toBeVisible()
  await nameField().fill(' Northgate ')
  // Spaces around the name don't count, so this is still the present one.
  await expect.element(button('Save name')).toBeDisabled()
  // A name of nothing but spaces must not reach the handler, even when the button is pressed.
  await nameField().fill('  ')
  await button('Save name').click()
  expect(onRenameWorkspace).not.toHaveBeenCalled()

  await nameField().fill(' Southgate ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('Unable to rename workspace.')
  await userEvent.keyboard('{Enter}')
  expect(onRenameWorkspace.mock.lastCall).toEqual(['northgate', 'Southgate'])

  // By now another workspace is shown: neither the typed name nor the news is about it.
  show(<SettingsModal {...quietSettings} activeWorkspace={client} onRenameWorkspace={onRenameWorkspace} />)
  // The rename of the former workspace succeeds only now, so its news would show up here if it
  // weren't tied to that workspace.
  saved.give()
  await expect.element(nameField()).toHaveValue('Client')
  await expect.element(button('Save name')).toBeDisabled()
  expect(page.getByText('Workspace renamed.').query()).toBeNull()
})

test('whoever exported a workspace goes on where they pressed', async () => {
  const saved = heldAnswer<void>()
  show(<SettingsModal {...quietSettings} onExportWorkspace={() => saved.answer} />)
  await button('Export workspace').click()
  // The focus is lost while the export runs. Without waiting for this, the last check could pass
  // though the focus had never left the button.
  await expect.poll(() => document.activeElement).toBe(document.body)
  saved.give()
  await expect.element(button('Export workspace')).toHaveFocus()
})

// The default workspace stays however many there are, and any other stays while it is the only
// one, as slice(1) makes it. Only the third case goes on to delete.
test.each([
  ['default', listed, 'The default workspace cannot be deleted.', true],
  ['northgate', listed.slice(1), 'Create another workspace before deleting this one.', true],
  ['northgate', listed, 'Removes all providers, cache, and local git mirrors for this workspace.', false],
])('deleting %s', async (id, workspaces, note, kept) => {
  const onDeleteWorkspace = vi.fn(async () => {})
  const activeWorkspace = { ...client, id }
  show(
    <SettingsModal
      {...quietSettings}
      workspaces={workspaces}
      activeWorkspace={activeWorkspace}
      onDeleteWorkspace={onDeleteWorkspace}
    />,
  )
  await expect.element(page.getByText(note)).toBeVisible()
  // Unlike the button's own disabled property, the selector also matches when a fieldset around it
  // is disabled.
  expect(button('Delete workspace').element().matches(':disabled')).toBe(kept)
  if (kept) return
  await button('Delete workspace').click()
  await expect.element(page.getByRole('dialog', { name: 'Delete workspace "Client"?' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await button('Delete workspace').click()
  // The key that pressed the button must not answer as well.
  await userEvent.keyboard('{Enter}')
  // Neither Escape nor an Enter right after opening may delete; it takes a press on the dialog's
  // last button.
  expect(onDeleteWorkspace).not.toHaveBeenCalled()
  await button('Delete workspace').click()
  await page.getByRole('dialog', { name: 'Delete workspace' }).getByRole('button').last().click()
  expect(onDeleteWorkspace.mock.calls).toEqual([[id]])
})

/**
 * Holds the wizard's provider as the owner of the window has to, since SettingsModal takes it as a
 * prop. With a fixed prop, pressing "Connect Jira" would open nothing.
 */
function Connecting({ onClose }: { onClose: () => void }) {
  const [provider, setProvider] = useState<string>()
  return (
    <SettingsModal
      {...quietSettings}
      activeTab="connections"
      connections={['jira', 'elevenlabs'].map(id => ({ ...connectionOf(id), status: 'disconnected' }))}
      connectionWizardProvider={provider}
      onConnectJira={() => setProvider('jira')}
      onConnectionWizardBack={() => setProvider(undefined)}
      onClose={onClose}
    />
  )
}

test('a connection is made in place of the tabs, and a token that was typed is not thrown away by accident', async () => {
  answerWith({})
  const onClose = vi.fn()
  show(<Connecting onClose={onClose} />)
  // ElevenLabs has a connection here but isn't among the services offered from the start, so it
  // gets no row.
  expect(page.getByText('ElevenLabs').query()).toBeNull()
  await button('Connect Jira').click()
  await expect.element(page.getByLabelText('Jira site')).toHaveFocus()
  expect(page.getByRole('navigation').query()).toBeNull()
  await userEvent.keyboard('{Escape}')
  // The position is the backdrop's corner, since a click in its middle could land on the window in
  // front of it.
  await userEvent.click(document.querySelector('.qm-backdrop')!, { position: { x: 2, y: 2 } })
  expect(onClose).not.toHaveBeenCalled()
  // Cancel leads back to the list, where nothing typed can be lost and Escape closes the window
  // again.
  await button('Cancel').click()
  await expect.element(button('Connect Jira')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
})

test('tokens are said to be kept only while there are any', () => {
  // Reads the note that directly follows the list of connections, or undefined where there is
  // none.
  const note = (change: Partial<ReturnType<typeof connectionOf>>) => {
    const connections = [{ ...connectionOf('gitlab'), ...change }]
    show(<SettingsModal {...quietSettings} activeTab="connections" connections={connections} />)
    return document.querySelector('.connections + .settings-note')?.textContent
  }
  expect(note({})).toMatch(/encrypted/)
  expect(note({ isForSession: true })).toMatch(/forgotten/)
  // A connection that has lost its access has no token left to speak of.
  expect(note({ accessLost: true })).toBeUndefined()
})

test('a connection is removed once it is agreed to, and a failure is told', async () => {
  const onDisconnectGitLab = vi.fn(async () => {
    // Electron puts such a prefix before an error from the main process. The anchored pattern
    // below makes sure that only the message itself is shown.
    throw new Error("Error invoking remote method 'gitlab:disconnect': Error: database is locked")
  })
  show(
    <SettingsModal
      {...quietSettings}
      activeTab="connections"
      connections={[connectionOf('gitlab')]}
      onDisconnectGitLab={onDisconnectGitLab}
    />,
  )
  // Services that are offered but have no entry in connections get no row.
  expect([...document.querySelectorAll('.qm-field__label')].map(label => label.textContent)).toEqual([
    'GitLab',
  ])
  await button('Disconnect GitLab').click()
  await button('Cancel').click()
  expect(onDisconnectGitLab).not.toHaveBeenCalled()
  await button('Disconnect GitLab').click()
  await button('Disconnect').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^database is locked$/)
})

test('the keyboard stays at a service whose connection has gone', async () => {
  const connected = connectionOf('gitlab')
  // Disconnecting shows the window anew with what is left. The id changes from "home-gitlab" to
  // "gitlab", so a row keyed by it would be built anew and lose the focus.
  const open = (connection: typeof connected) =>
    show(
      <SettingsModal
        {...quietSettings}
        activeTab="connections"
        connections={[connection]}
        onDisconnectGitLab={async () => open({ ...connected, id: 'gitlab', status: 'disconnected' })}
      />,
    )
  open(connected)
  await button('Disconnect GitLab').click()
  await button('Disconnect').click()
  await expect.element(button('Connect GitLab')).toHaveFocus()
})

test('the service that the settings were opened for comes into sight once, and is marked when its status changes', async () => {
  // The spy only counts; the page still scrolls.
  const comeIntoSight = vi.spyOn(Element.prototype, 'scrollIntoView')
  const open = (status: 'connected' | 'disconnected') =>
    show(
      <SettingsModal
        {...quietSettings}
        activeTab="connections"
        focusProviderId="gitlab"
        connections={[{ ...connectionOf('gitlab'), status }]}
      />,
    )
  const isMarked = () => document.querySelector('.connection--highlighted') !== null
  open('connected')
  await expect.poll(isMarked).toBe(true)
  // The mark goes away by itself, which has to happen before the next render can show that it
  // doesn't return.
  await expect.poll(isMarked).toBe(false)
  // Each sync brings new records.
  open('connected')
  // A missing mark is also what an unfinished update looks like, so the check has to wait.
  await settled()
  expect(isMarked()).toBe(false)
  open('disconnected')
  await expect.poll(isMarked).toBe(true)
  // Three renders and two marks, but one scroll: later updates must not pull the page away from
  // where the user is.
  expect(comeIntoSight).toHaveBeenCalledOnce()
})

test('a theme is worn before it is saved', async () => {
  // The check sits inside the handler because after the click it would pass in either order.
  const onWorkspaceThemeChange = vi.fn(() => expect(document.documentElement.dataset.theme).toBe('glacier'))
  show(
    <SettingsModal
      {...quietSettings}
      activeTab="appearance"
      onWorkspaceThemeChange={onWorkspaceThemeChange}
    />,
  )
  await button('Use Glacier').click()
  expect(onWorkspaceThemeChange.mock.calls).toEqual([['glacier']])
  await expect.element(button('Use Glacier')).toHaveAttribute('aria-pressed', 'true')
  // The theme is set on the root element, outside the rendered tree, so unmounting wouldn't take
  // it off.
  delete document.documentElement.dataset.theme
})
