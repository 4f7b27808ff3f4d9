/*
 * Draws the switcher next to an ordinary button and works it mostly by keyboard, checking which
 * handler was called and where the focus ended up. The handlers are mocks shared by the tests and
 * emptied before each. The number of Tab presses follows from the two workspaces and from which
 * footer actions are enabled.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../foundation/testing/draw'
import { WorkspaceSwitcher, type WorkspaceSwitcherProps } from './WorkspaceSwitcher'

const run = {
  onSelectWorkspace: vi.fn(),
  onCreateWorkspace: vi.fn(async () => {}),
  onManageWorkspace: vi.fn(),
  onSelectJiraSpace: vi.fn(),
}

beforeEach(() => {
  // Forgets the recorded calls but keeps the implementations, so onCreateWorkspace still returns a
  // promise.
  for (const action of Object.values(run)) action.mockClear()
})

const workspaces = ['Home', 'Acme'].map(name => ({
  id: name.toLowerCase(),
  name,
  slug: name,
  jiraConnected: true,
  gitlabConnected: true,
  openRouterConnected: false,
  elevenLabsConnected: false,
}))
/**
 * The active space "gone" matches neither option, which is why the footer reads "Jira space:
 * Selected". What is passed as change comes last and wins over these defaults.
 */
const show = (change: Partial<WorkspaceSwitcherProps> = {}) =>
  draw(
    <>
      <WorkspaceSwitcher
        workspaces={workspaces}
        activeWorkspace={workspaces[0]!}
        activeTheme="glacier"
        jiraConnected
        jiraSpaceOptions={[
          { value: '1', label: 'PAY · Payments' },
          { value: '2', label: 'RISK · Disputes' },
        ]}
        activeJiraSpaceId="gone"
        {...run}
        {...change}
      />
      <button type="button">Dashboard</button>
    </>,
  )
const press = (keys: string) => userEvent.keyboard(keys)
/**
 * Prefers the aria-label and falls back to the text, so icon buttons and plain buttons can be
 * compared in one list.
 */
const focused = () =>
  document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent
const footer = () =>
  [...document.querySelectorAll<HTMLButtonElement>('.qm-select__footer-action')].map(
    ({ textContent, disabled }) => `${textContent}${disabled ? ' (disabled)' : ''}`,
  )

test('everything in the menu is within reach of the keyboard', async () => {
  show()
  // The first ArrowDown opens the menu at Home, the second moves to Acme, and Enter chooses it.
  await press('{Tab}{ArrowDown}{ArrowDown}{Enter}')
  expect(run.onSelectWorkspace.mock.calls).toEqual([['acme']])

  await press('{ArrowDown}')
  expect(footer()).toEqual(['Jira space: Selected', 'Select docs space (disabled)', 'New workspace'])
  const reached = []
  // Two Manage buttons and two enabled footer actions take four presses; the disabled docs action
  // is passed over. The fifth leaves the menu for the button after it.
  for (let presses = 0; presses < 5; presses++) {
    await press('{Tab}')
    reached.push(focused())
  }
  expect(reached).toEqual([
    'Manage Home',
    'Manage Acme',
    'Jira space: Selected',
    'New workspace',
    'Dashboard',
  ])

  // Back into the switcher and forward once, which lands on "Manage Home".
  await press('{Shift>}{Tab}{/Shift}{Tab}{Enter}')
  expect(run.onManageWorkspace.mock.calls).toEqual([['home']])
  // The settings open now: the menu must not lie above them.
  expect([document.querySelector('.qm-select__menu'), focused()]).toEqual([null, 'Workspace'])
})

test('a Jira space is chosen in a dialog of its own', async () => {
  show()
  // The three Tabs after opening pass both Manage buttons and stop at the Jira action.
  await press('{Tab}{ArrowDown}{Tab}{Tab}{Tab}{Enter}')
  await expect.element(page.getByRole('dialog', { name: 'Jira space' })).toBeVisible()
  expect(focused()).toBe('Select a Jira space')
  await press('{ArrowDown}{ArrowDown}{Enter}')
  expect(run.onSelectJiraSpace.mock.calls).toEqual([['2']])
  expect([document.querySelector('[role=dialog]'), focused()]).toEqual([null, 'Workspace'])

  // The options are still there, so it is the missing connection alone that disables the action.
  show({ jiraConnected: false })
  await press('{ArrowDown}')
  expect(footer()[0]).toBe('Jira space: Selected (disabled)')
})

test('a new workspace has a name, and an icon that a second press takes away', async () => {
  show()
  // One Tab more than for the Jira action, as "New workspace" comes after it and the docs action
  // is disabled.
  const open = () => press('{ArrowDown}{Tab}{Tab}{Tab}{Tab}{Enter}')
  await press('{Tab}')
  await open()
  // Two spaces aren't a name, so Enter must not create anything. They stay in the field, and the
  // next keys make it "  Harbour ", which is handed over as "Harbour".
  await press('  {Enter}')
  expect(run.onCreateWorkspace).not.toHaveBeenCalled()

  await press('Harbour ')
  const rocket = page.getByRole('button', { name: 'Icon rocket' })
  await userEvent.click(rocket)
  await userEvent.click(page.getByRole('button', { name: 'Use Cheddar' }))
  await press('{Escape}')
  await open()
  // What was typed is kept, but each opening starts from the theme that is shown.
  expect(rocket.element().getAttribute('aria-pressed')).toBe('true')
  // The rocket was still chosen from before the Escape; this press takes it away, hence the
  // undefined icon below. The theme is "glacier" because reopening dropped Cheddar.
  await userEvent.click(rocket)
  await userEvent.click(page.getByRole('button', { name: 'Create' }))
  expect(run.onCreateWorkspace.mock.calls).toEqual([['Harbour', undefined, 'glacier']])
  await expect.poll(() => document.querySelector('[role=dialog]')).toBeNull()
})
