/*
 * Runs the whole application in a real browser against a stubbed bridge and checks how unfinished
 * text is reported, how it holds the window open and how a user gets back to it. Each test passes
 * openApp just the bridge answers its story needs, then works through roles and the keyboard.
 * Answers that must come late are held as promises and given by the test at the chosen moment. The
 * probe closingAsks tells whether the application would object to closing. The drafts and the
 * function that unmounts the application are shared by the tests, so both are dealt with around
 * each one.
 */
import '../foundation/look/index.css'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { RelatedItem } from '../../shared/assistant/semantic'
import type { QuartzMillBridge } from '../../shared/contract'
import type { Project } from '../../shared/jira/jiraProjects'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { Team } from '../../shared/teams/teams'
import { installClickGuard } from '../foundation/layers/installClickGuard'
import { heldAnswer } from '../foundation/testing/heldAnswer'
import { forgetDrafts } from '../foundation/useDraft'
import { sampleTicket } from '../model/testing/sampleTicket'
import { App } from './App'
import { initialJiraSyncProgress } from './sync/jiraSyncProgress'
import { stubBridge } from './testing/openShell'

const refund = sampleTicket({ key: 'PAY-1', title: 'Refund twice' })
const exported = sampleTicket({ key: 'PAY-2', title: 'Export times out' })

/**
 * Starts as a no-op so that the clean-up also works when a test fails before openApp has made a
 * root.
 */
let end = () => {}
// Text left behind by one test would otherwise count as unsaved in the next and change what
// closingAsks returns.
beforeEach(() => forgetDrafts())
afterEach(() => end())

/** Whether the browser asks before it closes the window. */
function closingAsks(): boolean {
  // It has to be cancelable: preventDefault does nothing on other events, so defaultPrevented
  // would stay false whatever the listeners do. Listeners run synchronously inside dispatchEvent,
  // which is why the answer can be read right after it.
  const event = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(event)
  return event.defaultPrevented
}

/** Opens the application with the backlog in sight. */
async function openApp(answers: Partial<QuartzMillBridge>): Promise<void> {
  // A fixed size makes the later check that the comment box is in the viewport mean the same on
  // each run.
  await page.viewport(1120, 720)
  const bridge = stubBridge({
    refreshJiraComments: async () => [],
    // Never settles, so the edit metadata stays pending unless a test passes its own answer, which
    // the spread below puts in place of this one.
    getJiraEditMetadata: () => new Promise(() => {}),
    ...answers,
  })
  // Without configurable, the second test to define this property with a new bridge would get a
  // TypeError.
  Object.defineProperty(window, 'quartzMill', { value: bridge, configurable: true })
  const place = document.body.appendChild(document.createElement('div'))
  place.style.height = '100vh'
  const root: Root = createRoot(place)
  end = () => root.unmount()
  root.render(<App />)
  // The click waits for the button to appear, so openApp resolves only after the first drawing is
  // done.
  await page.getByRole('button', { name: 'Backlog' }).click()
}

/**
 * Locators are looked up anew at each use, so these two can be made before anything is drawn and
 * serve all the tests.
 */
const notice = page.getByText('Not saved yet:')
const comment = page.getByRole('textbox', { name: 'Comment' })

test('what is unsaved is told when its ticket, its workspace or the window goes, and leads back there', async () => {
  // Both answers are held: the comment stays in flight and the related items stay out until the
  // test gives them.
  const sent = heldAnswer<[]>()
  const related = heldAnswer<RelatedItem[]>()
  await openApp({
    listJiraTickets: async () => [refund],
    addJiraComment: () => sent.answer,
    getRelatedItemsForTicket: () => related.answer,
  })
  await page.getByRole('button', { name: 'Refund twice' }).first().click()
  expect(closingAsks()).toBe(false)
  await comment.fill('Paid')
  await userEvent.keyboard('{Escape}{Escape}')
  await expect.element(notice).toHaveTextContent('Not saved yet: a comment on PAY-1.')

  // Switches the workspace by keyboard. The way back then also names the workspace the text
  // belongs to, "in home".
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  await page.getByRole('button', { name: 'a comment on PAY-1 in home' }).click()
  await expect.element(comment).toHaveValue('Paid')
  await expect.element(comment).toHaveFocus()
  // Thirty rows arrive after the user is back in the comment. The growing page must neither scroll
  // the box out of sight nor take its focus.
  related.give(
    Array.from({ length: 30 }, (_, id) => ({ type: 'doc', id: `${id}`, key: '', title: 'Refunds' })),
  )
  await expect.element(page.getByText('Related docs')).toBeInTheDocument()
  await expect.element(comment).toBeInViewport()
  // Typed without a click, so the letters reach the box only if it kept the focus: "Paid" becomes
  // "Paid twice".
  await userEvent.keyboard(' twice')
  await expect.element(comment).toHaveValue('Paid twice')
  await expect.element(notice).not.toBeInTheDocument()

  // While the comment is on screen there is no notice, yet the text still holds the window. Asking
  // to close is what brings the notice up here.
  expect(closingAsks()).toBe(true)
  await expect.element(notice).toHaveTextContent('Not saved yet: a comment on PAY-1.')
  // The guard is put in for this test alone; the function it returns takes it out again when the
  // test finishes.
  onTestFinished(installClickGuard())
  // The comment's answer is still held, so the second click falls into the sending. The focus has
  // to stay in the text box through both.
  await page.getByRole('button', { name: 'Comment', exact: true }).dblClick({ delay: 50 })
  expect(document.activeElement).toBe(comment.element())
  sent.give([])
  await expect.element(notice).not.toBeInTheDocument()
  expect(closingAsks()).toBe(false)
  // New text after a successful send starts afresh: the earlier attempt to close must not bring
  // the notice back for it.
  await comment.fill('And again')
  await expect.element(notice).not.toBeInTheDocument()
})

test("a team's changes hold the window, and lead back to the team until they go with it", async () => {
  const space = { id: 'pay', key: 'PAY', name: 'Payments', selected: true } as Project
  // The team's jiraProjectId equals the id of the selected space, which ties the two together.
  const team = { id: 'core', name: 'Core', jiraProjectId: 'pay', gitlabProjectIds: [] as string[] } as Team
  // Read anew by each listTeams call, so emptying it in deleteTeam makes the team vanish from the
  // next answer.
  let teams = [team]
  await openApp({
    listJiraProjects: async () => [space],
    listTeams: async () => teams,
    getTeam: async () => ({ team, members: [], assets: [] }),
    listStandupRuns: async () => [],
    listElevenLabsVoices: async () => [],
    getManagedServiceCapabilities: () => Promise.reject(new Error('Signed out.')),
    deleteTeam: async () => {
      teams = []
      return { deleted: true }
    },
  })
  await page.getByRole('button', { name: 'Standup' }).click()
  await page.getByRole('button', { name: 'Edit team' }).click()
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Payments')
  expect(closingAsks()).toBe(true)
  await userEvent.keyboard('{Control>}{Shift>}W{/Shift}{/Control}')
  // The link calls the team Core, its stored name, although "Payments" was already typed into the
  // name field.
  await page.getByRole('button', { name: 'changes to the team Core in home' }).click()
  await page.getByRole('button', { name: 'Delete team' }).click()
  // Looked up inside the dialog because the button that opened it has the same name.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete team' }).click()
  await expect.element(page.getByText('No team for this space yet')).toBeVisible()
  // The unsaved changes go with the team; otherwise the window would be held by text that has
  // nowhere left to lead.
  expect(closingAsks()).toBe(false)
})

test('text on a ticket that Jira no longer shows is kept until it was copied, whatever is typed meanwhile', async () => {
  let tickets = [refund, exported]
  // Receives the application's own listener once it subscribes, so the test can report sync
  // progress itself.
  let tell: Parameters<QuartzMillBridge['onJiraSyncProgress']>[0] = () => {}
  await openApp({
    listJiraTickets: async () => tickets,
    onJiraSyncProgress: listener => {
      tell = listener
      return () => {}
    },
  })
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await page.getByRole('button', { name: 'Refund twice' }).first().click()
  await comment.fill('Paid')
  // The list has to change before the sync is reported complete, so that a list read in response
  // lacks PAY-1.
  tickets = [exported]
  tell({ ...initialJiraSyncProgress(), phase: 'complete' })
  const gone = page.getByText('Jira no longer shows PAY-1.')
  await expect.element(gone).toBeVisible()
  // These keys arrive just as the message replaces the ticket. They must not alter the kept text,
  // which is later copied as "Paid", nor press Dismiss by accident.
  await userEvent.keyboard(' twice{Enter}')
  await expect.element(comment).not.toBeInTheDocument()

  await page.getByRole('button', { name: 'Dismiss' }).click()
  // After the dismissal the focus must land on some element rather than fall back to the body,
  // where keyboard users lose their place.
  await expect.poll(() => document.activeElement === document.body).toBe(false)
  // Dismissing before copying gives up nothing: the window still asks and the link still leads to
  // the text.
  expect(closingAsks()).toBe(true)
  await page.getByRole('button', { name: 'a comment on PAY-1' }).click()
  await page.getByRole('button', { name: 'Copy your text' }).click()
  expect(copied).toHaveBeenCalledWith('Paid')
  // The same button now lets the text go, because it was copied first.
  await page.getByRole('button', { name: 'Dismiss' }).click()
  expect(closingAsks()).toBe(false)
})

test('a ticket that Jira creates late takes nobody away from another one', async () => {
  const creation = heldAnswer<Ticket>()
  await openApp({
    listJiraTickets: async () => [refund],
    listJiraProjects: async () => [
      { id: refund.projectId, key: 'PAY', name: 'Payments', selected: true } as Project,
    ],
    getBrainstormCreateMetadata: async () => [{ id: 'bug', name: 'Bug' }],
    createJiraTicket: () => creation.answer,
  })
  await page.getByRole('button', { name: 'New Task' }).click()
  // Typed without a click, so it relies on New Task having put the focus in a text field.
  await userEvent.keyboard('Export times out')
  await page.getByRole('button', { name: 'Create in Jira' }).click()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Refund twice' }).first().click()
  await comment.fill('Paid')
  // The ticket is created only after the user has moved on to PAY-1. The message may appear, but
  // typing must go on in the open comment: "Paid" becomes "Paid back".
  creation.give(exported)
  await expect.element(page.getByText('PAY-2 was created.')).toBeVisible()
  await userEvent.keyboard(' back')
  await expect.element(comment).toHaveValue('Paid back')
})

test("what is written on a brainstorm's notes and drafts is told before the window takes it, and goes with the session", async () => {
  const times = { createdAt: '', updatedAt: '2027-03-07T14:12:00.000Z' }
  const session = {
    ...times,
    id: 's1',
    quartzmillWorkspaceId: 'home',
    title: 'Refunds',
    contextMarkdown: 'Cash.',
  }
  const draft = {
    ...times,
    id: 'd1',
    sessionId: 's1',
    title: 'Refund online',
    descriptionMarkdown: '',
    labels: [],
  }
  let sessions = [{ ...session, status: 'active' as const }]
  await openApp({
    listBrainstormSessions: async () => sessions,
    getBrainstormSession: async () => ({ session: sessions[0]!, resources: [] }),
    listBrainstormMessages: async () => [],
    listBrainstormDrafts: async () => [{ ...draft, status: 'draft' }],
    async deleteBrainstormSession() {
      sessions = []
      return { deleted: true }
    },
  })
  await page.getByRole('button', { name: 'Brainstorm' }).click()
  await page.getByRole('button', { name: 'Refunds' }).click()
  await page.getByRole('button', { name: 'Edit context notes' }).click()
  // Opening the editor without changing anything doesn't count as unsaved.
  expect(closingAsks()).toBe(false)
  const notes = page.getByRole('textbox', { name: 'Session notes' })
  await notes.fill('Cash and cards.')
  // Kept to the article, since "Edit" alone would also match other buttons whose names contain it.
  await page.getByRole('article').getByRole('button', { name: 'Edit' }).click()
  await page.getByRole('textbox', { name: 'Title' }).fill('Refund twice')
  expect(closingAsks()).toBe(true)
  // The draft is told by the title just typed, "Refund twice", not by its stored one, "Refund
  // online".
  await expect
    .element(notice)
    .toHaveTextContent('Not saved yet: the notes of “Refunds” and the draft “Refund twice”.')

  await page.getByRole('button', { name: 'Backlog', exact: true }).click()
  await page.getByRole('button', { name: 'the notes of “Refunds”' }).click()
  await expect.element(notes).toHaveValue('Cash and cards.')
  await page.getByRole('button', { name: 'Back to sessions' }).click()
  await page.getByRole('button', { name: 'Delete session' }).click()
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  // Polled because the deletion is asynchronous: the probe is sent again until neither the notes
  // nor the draft hold the window.
  await expect.poll(closingAsks).toBe(false)
})
