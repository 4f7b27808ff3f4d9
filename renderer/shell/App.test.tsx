/*
 * Renders the whole App in a real browser page against a stubbed bridge, and checks what can be
 * seen and where the keyboard is. Tests hand openPage the bridge answers that matter to them; it
 * puts the bridge on window before it renders, because App builds its store from window.quartzMill
 * at the first render. Answers that are rejected, held back or never given bring about the
 * failures and waits. The root is shared between openPage and the clean-up, and the local storage
 * is emptied before each test, so that no layout is carried over.
 */
import '../foundation/look/index.css'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { QuartzMillBridge } from '../../shared/contract'
import type { Project } from '../../shared/jira/jiraProjects'
import type { SyncFreshness } from '../../shared/sync/sync'
import type { Bootstrap } from '../../shared/workspaces/workspaces'
import { projectOf } from '../development/testing/answerWith'
import { heldAnswer, settled } from '../foundation/testing/heldAnswer'
import { sampleAnalytics } from '../gallery/sampleInsights'
import { connectionOf, statusOf } from '../model/testing/connections'
import { sampleTicket } from '../model/testing/sampleTicket'
import { App } from './App'
import { bootstrapOf, stubBridge } from './testing/openShell'

/**
 * Holds the latest page only. A test that opens a second page has to unmount the first one itself,
 * since the clean-up can't reach it any more.
 */
let root: Root
beforeEach(() => localStorage.clear())
afterEach(() => root.unmount())

async function openPage(answers?: Partial<QuartzMillBridge>) {
  // A fixed size keeps checks that measure, such as elementFromPoint and toBeInViewport,
  // independent of the window the browser starts with.
  await page.viewport(1120, 720)
  // Without configurable, the second test would throw here: a property defined that way can't be
  // given another value.
  Object.defineProperty(window, 'quartzMill', { value: stubBridge(answers), configurable: true })
  const place = document.createElement('div')
  place.style.height = '100vh'
  // Replaces everything in the body, so that nothing an earlier test left there is found by a
  // locator.
  document.body.replaceChildren(place)
  root = createRoot(place)
  root.render(<App />)
}

const heading = (name: string) => page.getByRole('heading', { level: 1, name })
/**
 * Names match by substring and without regard to case unless exact is set, so 'Board' would also
 * find a button called 'Dashboard'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })

test('a start that fails shows why, and nothing else', async () => {
  await openPage({ bootstrap: () => Promise.reject(new Error('The local data is damaged.')) })
  // The pattern is anchored at both ends, so the test fails if the message comes with the "can't
  // go on" text that App puts before a fault in rendering.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^The local data is damaged\.$/)
})

test('a fault outside the views says so and offers to load again, instead of an empty window', async () => {
  // The cast lets an object pass as a name. The start itself succeeds, but rendering fails on it
  // outside any view, so the fault gets as far as the boundary in App.
  const activeWorkspace = { id: 'home', slug: 'home', name: {} as string }
  await openPage({ bootstrap: async () => bootstrapOf('home', { activeWorkspace }) })
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^QuartzMill can't go on: .+Load again$/)
})

test('until Jira and GitLab are connected, every view gives way to the set-up', async () => {
  // GitLab is left out, so one of the two required connections is missing.
  const connections = [connectionOf('jira')]
  await openPage({ bootstrap: async () => bootstrapOf('home', { connections }) })
  await expect.element(page.getByText('Finish setting up home')).toBeVisible()
  const way = 'The views open once Jira and GitLab are both connected. OpenRouter can wait.'
  await expect.element(page.getByText(way)).toBeVisible()
  // The heading changes with the view while the set-up stays, which shows that it stands in for
  // more than the first view.
  await button('Board').click()
  await expect.element(heading('Board')).toBeVisible()
  await expect.element(page.getByText('Finish setting up home')).toBeVisible()
})

test('a ticket opens beside its view, and Escape closes it', async () => {
  const title = 'Refund twice'
  await openPage({
    listJiraTickets: async () => [sampleTicket({ key: 'PAY-1', title, updatedAt: new Date().toISOString() })],
    // Never settles, so the panel has to open and close while its edit metadata is still being
    // loaded.
    getJiraEditMetadata: () => new Promise(() => {}),
  })
  const row = page.getByRole('button', { name: title })
  await expect.element(row).not.toHaveAttribute('aria-current')
  await row.click()
  await expect.element(page.getByRole('complementary', { name: 'Task panel' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('complementary', { name: 'Task panel' })).not.toBeInTheDocument()
})

test('a related ticket is read from its top, and the keyboard goes on in it', async () => {
  const updatedAt = new Date().toISOString()
  // Forty paragraphs are more than the window can show at once, so the first one is in view only
  // if the panel stands at its top.
  const description = { format: 'markdown' as const, body: 'Again and again.\n\n'.repeat(40) }
  const tickets = ['PAY-1', 'PAY-2'].map(key =>
    sampleTicket({ key, title: `About ${key}`, updatedAt, description }),
  )
  await openPage({
    listJiraTickets: async () => tickets,
    getJiraEditMetadata: () => new Promise(() => {}),
    getRelatedItemsForTicket: async id =>
      tickets.filter(ticket => ticket.id !== id).map(ticket => ({ ...ticket, type: 'ticket' })),
  })
  await page.getByRole('button', { name: 'About PAY-1' }).click()
  const panel = (key: string) => page.getByRole('complementary', { name: `Task panel: ${key}` })
  await panel('PAY-1').getByRole('button', { name: 'About PAY-2' }).click()
  // The button that was clicked belonged to the panel of PAY-1 and is gone with it, so the focus
  // has to be put into the new panel on purpose.
  await expect.element(panel('PAY-2')).toHaveFocus()
  await expect.element(panel('PAY-2').getByText('Again and again.').first()).toBeInViewport()
})

test('whoever leaves a view or a section by a button in it goes on in the next', async () => {
  await openPage({
    queryAnalytics: async () => sampleAnalytics,
    getPortfolioPulse: async () => [],
    listGitLabProjects: async () => [projectOf('api')],
    listGitLabCommits: async () => [],
    listGitLabCommitAuthors: async () => [],
  })
  await button('Analytics').click()
  await page.getByRole('tab', { name: 'Leaderboard' }).click()
  await page.getByRole('button', { name: 'Ines' }).first().click()
  await expect.element(heading('Code')).toBeVisible()
  // When a focused button is removed, the browser lets the focus fall back to the body, which lies
  // outside the canvas. The canvas body itself counts as inside, because contains is true for the
  // node it is called on.
  const isInView = () => document.querySelector('.canvas__body')!.contains(document.activeElement)
  // Polled, since the focus can move only after the new view has been rendered.
  await expect.poll(isInView).toBe(true)

  // The same rule within one view: here only the section changes, from Repositories to Commits.
  await page.getByRole('tab', { name: 'Repositories' }).click()
  await button('Browse commits for acme/api').click()
  await expect.element(page.getByRole('tab', { name: 'Commits', selected: true })).toBeVisible()
  await expect.poll(isInView).toBe(true)
})

test('the shortcuts work from anywhere, and the palette’s never closes it', async () => {
  await openPage()
  await expect.element(heading('Dashboard')).toBeVisible()
  await userEvent.keyboard('{Control>}k{/Control}')
  // Pressed again while the palette is open, and as a capital K. A shortcut that toggled would
  // have closed the dialog by the next line.
  await userEvent.keyboard('{Control>}K{/Control}')
  await expect.element(page.getByRole('dialog', { name: 'Command palette' })).toBeVisible()
  // Typed without a click into the field first, so it works only if the palette has taken the
  // keyboard.
  await userEvent.keyboard('backlog{Enter}')
  await expect.element(heading('Backlog')).toBeVisible()
  // This shortcut goes to the next workspace, which is 'client' when the page starts in 'home'.
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await expect.element(page.getByText('client')).toBeVisible()
})

test('where nothing had the keyboard, the palette leaves it to nothing', async () => {
  await openPage()
  await expect.element(heading('Dashboard')).toBeVisible()
  await userEvent.keyboard('{Control>}k{/Control}')
  await expect.element(page.getByRole('dialog', { name: 'Command palette' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog', { name: 'Command palette' })).not.toBeInTheDocument()
  // The body is the active element when nothing has the focus, so this is the state from before
  // the palette was opened.
  expect(document.activeElement).toBe(document.body)
})

test('the shortcuts leave the keyboard in a dialog, and open nothing that would lie behind it', async () => {
  await openPage()
  await button('Brainstorm').click()
  await button('New session').click()
  // The title is typed in three pieces with a shortcut after each of the first two. If either
  // shortcut took the focus, the piece after it would be missing from 'Pay twice a day'.
  await userEvent.keyboard('Pay')
  await userEvent.keyboard('{Control>}j{/Control}')
  await expect.element(page.getByRole('complementary', { name: 'Side panel' })).toBeVisible()
  await userEvent.keyboard(' twice')
  // The palette would lie behind the dialog, so unlike the side panel it must not open, and the
  // next piece still goes into the title.
  await userEvent.keyboard('{Control>}k{/Control}')
  await userEvent.keyboard(' a day')
  await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveValue('Pay twice a day')
})

test('while workspaces are switched nothing on the page can be used', async () => {
  const held = heldAnswer<Bootstrap>()
  await openPage({ setActiveWorkspace: () => held.answer })
  await button('Backlog').click()
  // Measured once, before the switch. Later checks look at the same point, halfway across the
  // button and 4 px below its upper edge, and so ask what a real click there would hit.
  const { x, y, width } = button('Board').element().getBoundingClientRect()
  const target = () => document.elementFromPoint(x + width / 2, y + 4)?.closest('button')
  // Proves that the point does hit the button before the switch; otherwise the null further down
  // would mean nothing.
  expect(target()).toBe(button('Board').element())
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  // Pressed while the switch is still waiting for its answer. The last check makes sure that the
  // palette isn't opened belatedly once the answer is there.
  await userEvent.keyboard('{Control>}k{/Control}')
  expect(target()).toBeNull()
  held.give(bootstrapOf('client'))
  await expect.poll(target).toBeTruthy()
  expect(document.querySelector('[role="dialog"]')).toBeNull()
})

test('whoever chooses another workspace hears which it is, once, and goes on at the menu', async () => {
  await openPage({ setActiveWorkspace: async () => bootstrapOf('client') })
  const menu = page.getByRole('combobox', { name: 'Workspace' })
  // This text is there for a while only: it has to appear, and to be gone again at the end, so
  // that it isn't come across a second time.
  const place = page.getByText('Workspace: client')
  await menu.click()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(place).toBeInTheDocument()
  await expect.element(menu).toHaveFocus()
  await expect.element(place).not.toBeInTheDocument()
})

test('a notice that moves to the ticket that is opened is not told again', async () => {
  const updatedAt = new Date().toISOString()
  await openPage({
    listJiraTickets: async () => [sampleTicket({ key: 'PAY-1', title: 'Refund twice', updatedAt })],
    listGitLabProjects: () => Promise.reject(new Error('The disk is full.')),
    getJiraEditMetadata: () => new Promise(() => {}),
  })
  const notice = page.getByText('The disk is full.')
  // A live region set to 'off' isn't announced by a screen reader. The notice starts out live and
  // is switched off once it has been told.
  const isTold = () => notice.element().closest('[role="status"]')?.getAttribute('aria-live') === 'off'
  await expect.element(notice).toBeVisible()
  expect(isTold()).toBe(false)
  await expect.poll(isTold).toBe(true)
  await page.getByRole('button', { name: 'Refund twice' }).click()
  await expect.element(page.getByRole('complementary', { name: 'Task panel' })).toBeVisible()
  // Read at once and not polled: polling would also pass if the notice were live again for a
  // moment after its move into the panel, and so were told twice.
  expect([notice.element().closest('aside') !== null, isTold()]).toEqual([true, true])
})

test('a notice that is taken along into another workspace names its own', async () => {
  // Only the first call fails. Later loads, such as those after a switch, succeed with an empty
  // list, so the notice that is seen is still the one from 'home'.
  const listGitLabProjects = vi.fn(async () => []).mockRejectedValueOnce(new Error('The disk is full.'))
  await openPage({ listGitLabProjects })
  const notice = page.getByText('The disk is full.')
  await expect.element(notice).toHaveTextContent(/^The disk is full\.$/)
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await expect.element(notice).toHaveTextContent('home: The disk is full.')
  // A second switch leads back to 'home', where the notice needs no name before it.
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await expect.element(notice).toHaveTextContent(/^The disk is full\.$/)
})

test('the keyboard goes on where a dialog was opened that another workspace has closed', async () => {
  await openPage({ deleteWorkspace: async () => bootstrapOf('client') })
  await button('New Task').click()
  // The switch closes the dialog from outside, so the focus has to return to the button that
  // opened it without anybody having closed it.
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await expect.element(button('New Task')).toHaveFocus()

  await button('Settings').click()
  await button('Workspace').click()
  await button('Delete workspace').click()
  // Two buttons have this name by now. The last one in the page is the one that confirms.
  await button('Delete workspace').last().click()
  // The button that opened the confirmation is gone together with the settings, so the focus goes
  // back further, to the button that opened those.
  await expect.element(button('Settings')).toHaveFocus()
})

test('what was searched for in one workspace is not searched for in the next', async () => {
  await openPage({ listJiraTickets: async () => [sampleTicket({ key: 'PAY-1' })] })
  await button('Backlog').click()
  const search = page.getByRole('textbox', { name: 'Search backlog' })
  await search.fill('pay')
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  // The Backlog stays open through the switch, so the same locator finds the field again, now for
  // the other workspace.
  await expect.element(search).toHaveValue('')
})

test('a space is ticked at once, however long the back end takes to store it', async () => {
  await openPage({
    listJiraProjects: async () => [{ id: 'pay', key: 'PAY', name: 'Payments' } as Project],
    listSyncRuns: async () => [],
    // The choice is never confirmed, so both ticks can only show what was intended, not what was
    // stored.
    setSelectedJiraProjects: () => new Promise(() => {}),
  })
  await button('Settings').click()
  await button('Sync').last().click()
  const space = page.getByRole('checkbox', { name: 'PAY Payments' })
  await space.click()
  await expect.element(space).toBeChecked()
  await space.click()
  await expect.element(space).not.toBeChecked()
})

test('a sync that failed in the background can be seen in the rail, and why', async () => {
  const provider = {
    id: 'jira',
    freshness: 'needs_attention',
    errorMessage: 'Jira is away.',
  } as SyncFreshness
  await openPage({
    listJiraTickets: async () => [sampleTicket({ key: 'PAY-1' })],
    getSyncStatus: async () => statusOf('needs_attention', { providers: [provider] }),
  })
  const sync = button('Sync now')
  await expect.poll(() => sync.element().getAttribute('data-tone')).toBe('bad')
  // The tone tells only that something is wrong; the reason appears when the pointer rests on the
  // button.
  await userEvent.hover(sync)
  await expect.element(page.getByText('Jira is away.')).toBeVisible()
})

test('a first sync that failed says so above the views that are empty by it', async () => {
  await openPage({ syncJira: () => Promise.reject(new Error('Jira is away.')) })
  await button('Sync now').click()
  await expect.element(page.getByText('Sync failed: Jira is away.')).toBeVisible()
})

test('a sync that failed while nobody saw the page is told with its reason', async () => {
  // Does nothing until the page subscribes, and is then the page's own listener, which lets the
  // test send progress as the back end would.
  let tell: Parameters<QuartzMillBridge['onJiraSyncProgress']>[0] = () => {}
  const sync = heldAnswer<never>()
  await openPage({
    syncJira: () => sync.answer,
    onJiraSyncProgress(listener) {
      tell = listener
      return () => {}
    },
  })
  await button('Sync now').click()
  // Replaces the getter on this document, so the page takes itself for hidden although the browser
  // still shows it.
  const look = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  tell({ phase: 'tickets', message: 'Syncing PAY page 1', pagesSynced: 0, ticketsSynced: 100 })
  sync.fail(new Error('Jira is away.'))
  // Lets the handlers of the failure run while the page still counts as hidden.
  await settled()
  // Restored before the event is sent, so that a listener that reads the state finds the page
  // visible again.
  look.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(page.getByText('Sync failed: Jira is away.')).toBeVisible()
})

test('whoever cancels a connection in the settings is back at its button', async () => {
  const connections = [connectionOf('jira'), { ...connectionOf('gitlab'), status: 'disconnected' as const }]
  await openPage({ bootstrap: async () => bootstrapOf('home', { connections }) })
  await button('Settings').click()
  await button('Connections').click()
  // Looked for within the dialog, so a button of the same name behind it can't be taken for it.
  const connect = page.getByRole('dialog').getByRole('button', { name: 'Connect GitLab' })
  await connect.click()
  await button('Cancel').click()
  await expect.element(connect).toHaveFocus()
})

test('the rail stays as narrow as it was left', async () => {
  await openPage()
  await button('Collapse sidebar').click()
  await expect.element(button('Expand sidebar')).toHaveFocus()
  // Stands for closing the window. The local storage is emptied only before a test, so the second
  // page starts with what the first one stored.
  root.unmount()
  await openPage()
  // Using the narrow rail must not widen it: 'Expand sidebar' still has to be there afterwards.
  await button('Board').click()
  await expect.element(heading('Board')).toBeVisible()
  await button('Expand sidebar').click()
  await expect.element(button('Collapse sidebar')).toHaveFocus()
  expect(localStorage.getItem('quartzmill.railCollapsed')).toBe('0')
})
