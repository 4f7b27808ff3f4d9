/*
 * Draws the setup sync panel in a real browser for one workspace, "home", and checks what it
 * offers and what it reports back. Each test varies `sampleSetup` by spreading it and replacing a
 * few fields, so what isn't named comes from the sample. The actions are mocks that change
 * nothing: a new state, such as a running sync, appears only when the test calls `show` again.
 */
import '../foundation/look/index.css'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { CloudSetupSyncStatus } from '../../shared/cloud/cloudSetupSync'
import { draw, host } from '../foundation/testing/draw'
import { SetupSyncPanel } from './SetupSyncPanel'
import { sampleSetup } from './testing/sampleSetup'

const run = { onOpen: vi.fn(async () => {}), onSync: vi.fn(), onAdopt: vi.fn(), onResolve: vi.fn() }
const show = (setup?: CloudSetupSyncStatus, failure?: string) =>
  draw(
    <SetupSyncPanel workspace={{ id: 'home', name: 'Ferries' }} setup={setup} failure={failure} {...run} />,
  )
const button = (name: string) => page.getByRole('button', { name })

test('a workspace joins the account as a new one, or one that is there, once the others have come down', async () => {
  // The id has to be that of the workspace passed in `show`; its mode "local" is what makes the
  // panel offer to join it to the account.
  const apart = { ...sampleSetup, workspaces: [{ localWorkspaceId: 'home', mode: 'local' as const }] }
  // The conflicts are emptied because an open question about this workspace would take the place
  // of these offers.
  show({ ...apart, conflicts: [] }, 'It belongs to Harbour.')
  await expect.element(page.getByRole('alert')).toHaveTextContent('It belongs to Harbour.')
  // `querySelector` finds the first button on the page, so this checks that syncing is offered
  // ahead of creating or matching.
  expect(host.querySelector('button')!.textContent).toBe('Sync setup now')
  // Nothing is chosen yet: the list starts on "Choose a workspace…", whose value is empty.
  await expect.element(button('Match this workspace')).toBeDisabled()
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Harbour' }).click()
  await button('Match this workspace').click()
  await button('Create cloud setup').click()
  // Comparing all calls checks their order and that each click adopts once. "Harbour" is passed on
  // by its id, "cloud-2", and creating passes no cloud id at all.
  expect(run.onAdopt.mock.calls).toEqual([
    [{ workspaceId: 'home', mode: 'match', cloudWorkspaceId: 'cloud-2' }],
    [{ workspaceId: 'home', mode: 'create' }],
  ])
})

test('one that is in the account shows how it stands, what is to be decided and what it may read', async () => {
  show({ ...sampleSetup, status: 'upgrade_required', message: undefined })
  const facts = [...host.querySelectorAll('dd')].map(({ textContent }) => textContent)
  expect(facts).toEqual(['Upgrade required', '2', 'Not yet'])
  await expect
    .element(page.getByText('Setup sync needs attention.'))
    .toHaveTextContent(/Sync again to send them/)
  await expect
    .element(page.getByText('Cloud and this desktop both changed team member “Ada Lind”.'))
    .toBeVisible()
  const assigned = page.getByRole('list', { name: 'Cloud connection assignments' })
  // The texts of a row run together without spaces: "kestrel-harbour", "Jira" and "Active" make up
  // the first one. The second, "shipyard", shows no service, and its provider is one that this
  // application can't read, so that note replaces its status.
  expect(assigned.element().textContent).toBe(
    'kestrel-harbourJiraActiveshipyardManaged in cloud · unsupported here',
  )
  await button('Keep this desktop').click()
  const { operationId } = sampleSetup.conflicts[0]!
  expect(run.onResolve).toHaveBeenCalledWith({ operationId, resolution: 'keep_local' })

  // The same setup while a sync runs: both answers and the sync button have to be locked, though
  // the conflict is still shown.
  show({ ...sampleSetup, status: 'syncing' })
  for (const name of ['Sync setup now', 'Keep cloud', 'Keep this desktop'])
    await expect.element(button(name)).toBeDisabled()
})

test('a question says what it is about, and its buttons what they do', async () => {
  const [conflict] = sampleSetup.conflicts
  // The sample's conflict is about a team member; these fields turn it into one about the
  // workspace itself. With the `cloudWorkspaceId` added below, it asks whether two workspaces are
  // the same.
  const isSame = { ...conflict!, entityType: 'workspace', entityId: 'home', name: 'Ferries' }
  // The mode is "local" again, which without the first conflict would bring up the buttons for
  // creating and matching. The second conflict shows the wording for a record deleted in the
  // cloud.
  show({
    ...sampleSetup,
    workspaces: [{ localWorkspaceId: 'home', mode: 'local' }],
    conflicts: [
      { ...isSame, operationId: '0d3c5f6a-7c1f-4d0f-9d0a-5a1b0c9e7f22', cloudWorkspaceId: 'cloud-2' },
      { ...conflict!, isDeletedInCloud: true },
    ],
  })
  await expect
    .element(page.getByText('Is “Harbour” in your account the same as “Ferries” here?'))
    .toBeVisible()
  await expect.element(page.getByText('“Ada Lind” was deleted in the cloud')).toBeVisible()
  // Nothing else is offered for a workspace that waits for its answer.
  expect([...host.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual([
    'Same, join them',
    'Another, keep both',
    'Keep cloud',
    'Keep this desktop',
    'Sync setup now',
  ])
})

test('the keyboard stays in the panel when what it pressed is gone', async () => {
  show(sampleSetup)
  const keep = button('Keep cloud').element() as HTMLElement
  keep.focus()
  // The sync disables the focused button, and the browser then takes the focus from it, though not
  // at once, so the next line polls until it has fallen back to the body.
  show({ ...sampleSetup, status: 'syncing' })
  await expect.poll(() => document.activeElement).toBe(document.body)
  // Now the sync is over and the question is gone together with its button. The panel has to pick
  // up the lost focus, and the sync button, enabled again, is where it goes.
  show({ ...sampleSetup, conflicts: [] })
  await expect.element(button('Sync setup now')).toHaveFocus()
})
