import '../foundation/look/index.css'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { tellUnsaved } from '../foundation/unsaved'
import { forgetDrafts } from '../foundation/useDraft'
import { sampleTicket } from '../model/testing/sampleTicket'
import { App } from './App'
import { guardUnsaved } from './guardUnsaved'
import { openShell, stubBridge } from './testing/openShell'

const refund = sampleTicket({ key: 'PAY-1', title: 'Refund twice' })
const exported = sampleTicket({ key: 'PAY-2', title: 'Export times out' })

let end = () => {}
beforeEach(() => forgetDrafts())
afterEach(() => end())

/** Whether the browser asks before it closes the window. */
function closingAsks(): boolean {
  const event = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(event)
  return event.defaultPrevented
}

test('what is unsaved is told when its ticket, its workspace or the window goes, and leads back there', async () => {
  await page.viewport(1120, 720)
  const bridge = stubBridge({
    listJiraTickets: async () => [refund],
    refreshJiraComments: async () => [],
    getJiraEditMetadata: () => new Promise(() => {}),
    addJiraComment: async () => [],
  })
  Object.defineProperty(window, 'quartzMill', { value: bridge, configurable: true })
  const place = document.body.appendChild(document.createElement('div'))
  place.style.height = '100vh'
  const root: Root = createRoot(place)
  end = () => root.unmount()
  root.render(<App />)

  const notice = page.getByText('Not saved yet:')
  const comment = page.getByRole('textbox', { name: 'Comment' })
  await page.getByRole('button', { name: 'Backlog' }).click()
  await page.getByRole('button', { name: 'Refund twice' }).first().click()
  expect(closingAsks()).toBe(false)
  await comment.fill('Paid')
  await userEvent.keyboard('{Escape}{Escape}')
  await expect.element(notice).toHaveTextContent('Not saved yet: a comment on PAY-1.')

  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await page.getByRole('button', { name: 'a comment on PAY-1 in home' }).click()
  await expect.element(comment).toHaveValue('Paid')
  await expect.element(notice).not.toBeInTheDocument()

  expect(closingAsks()).toBe(true)
  await expect.element(notice).toHaveTextContent('Not saved yet: a comment on PAY-1.')
  await page.getByRole('button', { name: 'Comment', exact: true }).click()
  await expect.element(notice).not.toBeInTheDocument()
  expect(closingAsks()).toBe(false)
})

test('text on a ticket that Jira no longer shows is there to be copied', async () => {
  const { store, actions } = openShell({}, { tickets: [refund, exported] })
  end = guardUnsaved(store)
  const { id, key } = refund
  const unsaved = {
    name: `changes to ${key}`,
    text: 'New steps',
    place: { workspaceId: 'home', ticket: { id, key } },
  }
  tellUnsaved('refund', unsaved)
  actions.openTicketDetail(id)
  store.set({ tickets: [exported] })
  const gone = { kind: 'info', text: 'Jira no longer shows PAY-1.', typed: 'New steps' }
  expect(store.get().appNotice).toEqual(gone)

  expect(closingAsks()).toBe(true)
  expect(store.get().appNotice?.unsaved).toEqual(['refund'])
  await actions.openUnsaved('refund')
  expect(store.get().appNotice).toEqual(gone)
  tellUnsaved('refund')
})
