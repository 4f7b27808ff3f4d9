/*
 * Draws the foot of the rail in a real browser page and works it with the keyboard and the
 * pointer. Each test reads back the open details, the calls to the three spies or the text of the
 * status region. Consecutive draws act as changes of props on one mounted component, so the sync
 * test depends on the order of its steps; `draw(null)` takes the component away.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw, host } from '../../foundation/testing/draw'
import { RailStatus, type RailStatusProps } from './RailStatus'

const run = { onOpenSettings: vi.fn(), onSyncNow: vi.fn(), onCancelSync: vi.fn() }

beforeEach(() => {
  host.style.cssText = 'position: absolute; bottom: 40px; width: 216px'
  // The spies are shared by the tests, and the assertions compare whole call lists, so calls left
  // from an earlier test would fail the next one.
  for (const action of Object.values(run)) action.mockClear()
})

/**
 * Only gitlab has a sync time, so jira reads "never synced" and gitlab "Connected". No LLM
 * provider is listed, which is why the cell says "Setup needed".
 */
const connections = ['jira', 'gitlab'].map(providerId => ({
  id: providerId,
  quartzmillWorkspaceId: 'home',
  providerId,
  displayName: providerId,
  status: 'connected' as const,
  lastSyncedAt: providerId === 'gitlab' ? new Date().toISOString() : undefined,
}))
/**
 * `change` is spread last and wins. What a later call leaves out falls back to these defaults, so
 * `syncing` returns to false by omission.
 */
const show = (change: Partial<RailStatusProps> = {}) =>
  draw(<RailStatus connections={connections} signedInToCloud syncing={false} canSync {...run} {...change} />)
/**
 * Gives an empty list when no details are open, which is how the tests check that they have
 * closed.
 */
const details = () =>
  [...document.querySelectorAll('.rail-status__details :is(p, .qm-menu-row > :not(.qm-dot))')].map(
    ({ textContent }) => textContent,
  )
const button = (name: string) => page.getByRole('button', { name })

test('the keyboard opens the list of services, and comes back to where it was', async () => {
  show()
  await userEvent.keyboard('{Tab}')
  expect(details()).toEqual([
    'Connections',
    ...['jira', 'never synced', 'Docs', 'Off', 'gitlab', 'Connected'],
    ...['LLM backend', 'Not configured', 'Voice', 'Off'],
  ])
  // From the cell, three tabs pass jira and Docs and land on gitlab.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}')
  expect(run.onOpenSettings.mock.calls).toEqual([['gitlab']])
  expect([document.activeElement?.getAttribute('aria-label'), details()]).toEqual([
    'Connections: Setup needed',
    [],
  ])
})

test('the pointer can follow from the cell to a service', async () => {
  show()
  await userEvent.hover(button('Connections: Setup needed'))
  await userEvent.click(button('jira never synced'))
  expect(run.onOpenSettings.mock.calls).toEqual([['jira']])
  expect(details()).toEqual([])
})

test('a cell that is drawn anew under a resting pointer shows its details, too', async () => {
  const cell = button('Connections: Setup needed')
  show()
  await userEvent.hover(cell)
  draw(null)
  show()
  await userEvent.hover(cell)
  await expect.element(button('jira never synced')).toBeVisible()
})

test('one button starts and stops, and tells what happens', async () => {
  const told = () => host.querySelector('[role=status]')?.textContent
  // Nobody has asked for this sync.
  show({ syncing: true })
  show({ syncMessage: 'Synced 12 tickets.' })
  expect(told()).toBe('')
  await userEvent.click(button('Sync now'))
  expect(details()).toEqual(['Sync now', 'Last synced never', 'No auto-sync scheduled', 'Synced 12 tickets.'])
  // Nothing left to sync, but what runs can still be stopped.
  show({ syncing: true, canSync: false })
  // No message was passed with this draw, so the hint stands in for it.
  expect(details()).toEqual(['Syncing…', 'Click to stop the current sync.'])
  await expect.poll(told).toBe('Syncing…')
  await userEvent.click(button('Stop sync'))
  expect([run.onSyncNow.mock.calls.length, run.onCancelSync.mock.calls.length]).toEqual([1, 1])

  show({ canSync: false, syncMessage: 'Sync stopped.' })
  await expect.poll(told).toBe('Sync stopped.')
  // The button is disabled only when there is nothing to start and nothing to stop.
  expect(button('Sync now').element()).toHaveProperty('disabled', true)
  expect(details()[0]).toBe('Nothing to sync')

  show({ workspaceId: 'home' })
  await userEvent.click(button('Sync now'))
  show({ workspaceId: 'home', syncing: true })
  await expect.poll(told).toBe('Syncing…')
  // This draw also ends the sync. News that wasn't tied to the workspace would now say "Synced."
  // about the one that was left.
  show({ workspaceId: 'other' })
  await expect.poll(told).toBe('')
})
