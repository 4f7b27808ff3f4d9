/*
 * Draws the whole brainstorm view in a browser page and works it as a person would, by roles,
 * names and keys. Beneath it stands a made-up bridge on `window.quartzMill`, so no back end takes
 * part. openView builds that bridge from quiet default answers, and a test replaces just the
 * answers it is about. What the page shows, where the focus is and which calls the bridge received
 * are then checked. Several tests hold an answer back or change what is stored between two steps,
 * so the order of their lines is part of what they test.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { AgentChatResult, AgentMessage } from '../../../shared/assistant/assistant'
import type {
  BrainstormResource,
  BrainstormSendMessageInput,
  BrainstormSession,
  BrainstormTicketDraft,
} from '../../../shared/assistant/brainstorm'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { Project } from '../../../shared/jira/jiraProjects'
import { draw } from '../../foundation/testing/draw'
import { forgetDrafts } from '../../foundation/useDraft'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { BrainstormView, type BrainstormViewProps } from './BrainstormView'

/**
 * The title comes from the id, so `s1` is listed as “About s1”. The given fields are spread last
 * and win over the defaults.
 */
const sessionOf = (id: string, fields: Partial<BrainstormSession> = {}): BrainstormSession => ({
  id,
  quartzmillWorkspaceId: 'home',
  title: `About ${id}`,
  status: 'active',
  contextMarkdown: 'Nothing yet.',
  createdAt: '',
  updatedAt: '2027-03-07T14:12:00.000Z',
  ...fields,
})
/**
 * The session id is fixed and need not match the session that openView made: the bridge hands
 * these drafts to whichever session asks.
 */
const draftOf = (fields: Partial<BrainstormTicketDraft> = {}): BrainstormTicketDraft => ({
  id: 'd1',
  sessionId: 's1',
  title: 'Refund online',
  descriptionMarkdown: 'Nobody calls.',
  labels: [],
  status: 'draft',
  createdAt: '',
  updatedAt: '',
  ...fields,
})
/**
 * Id and key are the same text, so a test can use either to find a project again. The label on the
 * page becomes “PAY — Project PAY”.
 */
const projects = ['QM', 'PAY'].map(key => ({ id: key, key, name: `Project ${key}` }) as Project)

// Typed text is kept outside the components under keys such as `brainstorm draft d1`. Several
// tests use the draft `d1`, so one would otherwise begin with what another typed.
beforeEach(() => forgetDrafts())

/**
 * Counts up over the tests, so that nothing kept under a session's id in one test is met again in
 * the next.
 */
let sessions = 0
/**
 * Puts the bridge in place before the view is drawn, since the view reads `window.quartzMill` when
 * it calls it. `answers` replaces parts of the bridge and `inputs` replaces props. The props are
 * handed back too, so that a test can look at the mocks among them.
 */
function openView(answers: Partial<QuartzMillBridge> = {}, inputs: Partial<BrainstormViewProps> = {}) {
  const session = sessionOf(`s${++sessions}`)
  const bridge: Partial<QuartzMillBridge> = {
    // Code that asks for a bridge bound to the workspace gets this same one, and so meets the
    // answers of the test. The name is read only when the function is called, by which time it has
    // its value.
    inWorkspace: () => bridge as QuartzMillBridge,
    // Subscribing must give back a function that ends the subscription, even though nothing is
    // ever reported here.
    onAgentTurnProgress: () => () => {},
    getBrainstormSession: async () => ({ session, resources: [] }),
    listBrainstormMessages: async () => [],
    listBrainstormDrafts: async () => [],
    // The default model is second on purpose: a view that simply took the first one would send
    // `first`, and the test of the sent message would fail.
    listOpenRouterModels: async () =>
      ['first', 'chosen'].map(id => ({ id, displayName: id, supportsTools: true })),
    ...answers,
  }
  // Must be configurable, because each test defines the property anew and a second definition
  // would otherwise throw.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: bridge })
  const props: BrainstormViewProps = {
    sessions: [session],
    openRouterConnected: true,
    // The suffix names a variant of the model that answers within a day, which is no use in a talk.
    defaultModelId: 'chosen:batch',
    gitlabProjects: [],
    jiraProjects: projects,
    tickets: [],
    onTakeOpenRequest: () => {},
    onRefreshSessions: vi.fn(async () => {}),
    onSessionActiveChange: vi.fn(),
    onTicketCreated: vi.fn(),
    onConnectOpenRouter: () => {},
    ...inputs,
  }
  draw(<BrainstormView {...props} />)
  // The row's accessible name also holds its status and date, so the title is matched as a part of
  // it and not exactly.
  return { session, ...props, open: () => page.getByRole('button', { name: session.title }).click() }
}

/**
 * Exact, since “Create” would also match “Create in Jira”, and “Edit” would match “Edit context
 * notes”.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * A locator looks for its element at each use, so it can be made before anything is drawn.
 */
const side = page.getByRole('complementary', { name: 'Context' })

test('a new session is listed and opened, and a deletion asks first', async () => {
  const createBrainstormSession = vi.fn(async () => sessionOf('new'))
  const deleteBrainstormSession = vi.fn()
  const { onRefreshSessions, onSessionActiveChange } = openView({
    createBrainstormSession,
    deleteBrainstormSession,
  })
  await button('Delete session').click()
  await button('Cancel').click()
  await button('New session').click()
  // Blanks alone must create nothing. The one call expected below carries “Refunds” without the
  // blank typed after it.
  await userEvent.keyboard('  {Enter}')
  await userEvent.keyboard('Refunds {Enter}')
  await expect.element(button('Back to sessions')).toBeVisible()
  expect(createBrainstormSession.mock.calls).toEqual([[{ title: 'Refunds', status: 'active' }]])
  expect(onRefreshSessions).toHaveBeenCalledOnce()
  await button('Back to sessions').click()
  // The button that was pressed went away with the session, so the focus has to land in the list
  // that took its place.
  await expect.element(button('New session')).toHaveFocus()
  // Exactly one pair: true when the session opened, false from the effect's cleanup when it
  // closed.
  expect(vi.mocked(onSessionActiveChange).mock.calls).toEqual([[true], [false]])
  expect(deleteBrainstormSession).not.toHaveBeenCalled()
})

test("a new session opens also when the list can't be read again, instead of being made twice", async () => {
  // By now the session exists. If this failure reached the dialog, it would stay open and a second
  // Enter would create another session.
  const onRefreshSessions = () => Promise.reject(new Error('The disk is full.'))
  openView({ createBrainstormSession: async () => sessionOf('new') }, { onRefreshSessions })
  await button('New session').click()
  await userEvent.keyboard('Refunds{Enter}')
  await expect.element(button('Back to sessions')).toBeVisible()
})

test('what the assistant wrote beside its answer is shown with it', async () => {
  const drafts: BrainstormTicketDraft[] = []
  const sendBrainstormMessage = vi.fn(async (_: BrainstormSendMessageInput): Promise<AgentChatResult> => {
    // The draft is stored before the answer is given, so it can only appear if the view reads the
    // drafts again afterwards.
    drafts.push(draftOf())
    const toolCallsUsed = ['propose_ticket_draft']
    const message: AgentMessage = {
      id: 'a',
      role: 'assistant',
      content: 'Look.',
      createdAt: '9',
      toolCallsUsed,
    }
    return { message, toolCallsUsed }
  })
  const { open, session, onRefreshSessions } = openView({
    sendBrainstormMessage,
    // A new array for each reading. Pushing into one that was already handed out would change it
    // without React seeing another value.
    listBrainstormDrafts: async () => [...drafts],
  })
  await open()
  await button('Help me spec a new feature').click()
  await expect.element(side).toHaveTextContent('Refund online')
  // A plain DOM query doesn't wait as a locator does, hence the polling. It gives undefined as
  // long as the element is missing.
  const spoken = () => document.querySelector('.brainstorm-part [role="status"]')?.textContent
  await expect.poll(spoken).toBe('Refund online')
  await expect.element(page.getByText('Used: propose ticket draft')).toBeVisible()
  expect(onRefreshSessions).toHaveBeenCalled()
  // `chosen:batch` is sent as `chosen`, and the history is empty because the message being sent is
  // not part of it.
  expect(sendBrainstormMessage.mock.lastCall?.[0]).toMatchObject({
    sessionId: session.id,
    message: 'Help me spec a new feature',
    modelId: 'chosen',
    history: [],
  })
})

test('a draft becomes a ticket of the suggested kind, and keeps the choice when Jira refuses', async () => {
  // Refuses once and succeeds from then on, so the second press of the same button gets through.
  const createJiraTicketFromBrainstormDraft = vi
    .fn()
    .mockRejectedValueOnce(new Error('Jira is away.'))
    .mockResolvedValue(draftOf({ status: 'created', jiraKey: 'PAY-7' }))
  const { open, onTicketCreated } = openView({
    listBrainstormDrafts: async () => [draftOf({ issueType: 'story' })],
    // The ids hold the project's key, so `PAY story` at the end proves that the types were asked
    // for the picked project. “Story” is second and differs in case from the suggested `story`, so
    // neither taking the first type nor comparing exactly would pass.
    getBrainstormCreateMetadata: async key =>
      ['Epic', 'Story'].map(name => ({ id: `${key} ${name.toLowerCase()}`, name })),
    createJiraTicketFromBrainstormDraft,
  })
  await open()
  await button('Create in Jira').click()
  // Nothing is clicked here: the focus must already be on the project select. Enter opens it,
  // “pay” filters it and Enter picks.
  await userEvent.keyboard('{Enter}pay{Enter}')
  await expect.element(page.getByRole('combobox', { name: 'Issue type' })).toHaveTextContent('Story')
  await button('Create').click()
  await expect.element(page.getByText('Jira is away.')).toBeVisible()
  // Project and type are not picked again, so this works only if the failure left them as they
  // were.
  await button('Create').click()
  await expect.element(button('PAY-7')).toBeVisible()
  // Doesn't wait, which is enough here because the ticket's key is already shown.
  expect(button('Create in Jira').query()).toBeNull()
  expect(onTicketCreated).toHaveBeenCalledOnce()
  expect(createJiraTicketFromBrainstormDraft).toHaveBeenLastCalledWith({
    draftId: 'd1',
    jiraProjectKey: 'PAY',
    issueTypeId: 'PAY story',
  })
})

test('a ticket that was asked for before the session was left is waited for on return', async () => {
  // Set when the bridge is called, which TypeScript can't see, hence the `!`. The test calls it to
  // let the ticket be created at a moment of its choosing.
  let create!: (draft: BrainstormTicketDraft) => void
  const { open, onTicketCreated } = openView({
    listBrainstormDrafts: async () => [draftOf()],
    getBrainstormCreateMetadata: async () => [{ id: 'story', name: 'Story' }],
    createJiraTicketFromBrainstormDraft: () =>
      new Promise(resolve => {
        create = resolve
      }),
  })
  await open()
  await button('Create in Jira').click()
  await userEvent.keyboard('{Enter}pay{Enter}')
  await button('Create').click()
  await button('Back to sessions').click()
  await open()
  // The new card opens with its create panel and not in reading mode, because the creation is
  // still under way.
  await expect.element(button('Create')).toBeVisible()
  // The list keeps answering with the draft that has no ticket, so `PAY-7` can only come from this
  // late answer reaching the card that was drawn second.
  create(draftOf({ status: 'created', jiraKey: 'PAY-7' }))
  await expect.element(button('PAY-7')).toBeVisible()
  expect(onTicketCreated).toHaveBeenCalled()
})

test('the keyboard goes on beside what it has removed', async () => {
  const resource = { id: 'r1', resourceType: 'ticket', resourceId: 't1', label: 'The ferry' } as const
  const session = sessionOf('s1')
  const { open } = openView({
    getBrainstormSession: async () => ({ session, resources: [resource as BrainstormResource] }),
    listBrainstormDrafts: async () => [draftOf(), draftOf({ id: 'd2', title: 'Refund by post' })],
    removeBrainstormResource: async () => ({ removed: true }),
    dismissBrainstormDraft: async () => ({ dismissed: true }),
  })
  await open()
  await button('Remove The ferry').click()
  // No resource is left to take the focus, so it moves on to the drafts.
  await expect.element(button('Copy all drafts as Markdown')).toHaveFocus()
  await button('Dismiss').first().click()
  // Looked for inside the dialog, since the cards behind it have buttons of the same name.
  await page.getByRole('dialog').getByRole('button', { name: 'Dismiss' }).click()
  const left = side.getByRole('article', { name: 'Refund by post' })
  await expect.element(left.getByRole('button', { name: 'Copy' })).toHaveFocus()
})

test('context is found by any of its words, and a long title can be attached', async () => {
  // All the titles are alike and just the last ticket has the label, so “Ferry” can find it by
  // nothing else.
  const tickets = Array.from({ length: 30 }, (_, index) =>
    sampleTicket({ key: `QM-${index}`, title: 'x'.repeat(300), labels: index === 29 ? ['ferry'] : [] }),
  )
  // This label differs from the one that is sent, which shows that the page lists what the bridge
  // answered.
  const added = {
    id: 'r1',
    resourceType: 'ticket',
    resourceId: tickets[29]!.id,
    label: 'The ferry',
  } as BrainstormResource
  const addBrainstormResource = vi.fn<QuartzMillBridge['addBrainstormResource']>(async () => added)
  const { open } = openView({ addBrainstormResource }, { tickets })
  await open()
  await button('Add context').click()
  await page.getByRole('tab', { name: 'Ticket' }).click()
  const rows = page.getByRole('dialog').getByRole('button', { name: /^QM-/ })
  expect(rows.elements()).toHaveLength(20)
  await page.getByPlaceholder('Filter…').fill('Ferry')
  // A click needs exactly one match, so this also checks that the filter left a single row.
  await rows.click()
  await expect.element(rows.getByRole('img', { name: 'Attached' })).toBeVisible()
  // Pressing an attached row again must not take it away: the resource is still listed at the end.
  await rows.click()
  await page.getByRole('tab', { name: 'Board' }).click()
  // Typed without clicking into the field: changing the tab has to put the focus there, and
  // “Ferry” must be gone from it.
  await userEvent.keyboard('pay')
  await expect.element(page.getByPlaceholder('Filter…')).toHaveValue('pay')
  await userEvent.keyboard('{Escape}')
  await expect.element(side.getByText('The ferry')).toBeVisible()
  // “QM-29: ” has 7 characters, and 193 of the 300 in the title follow, which makes 200 in all.
  expect(addBrainstormResource.mock.lastCall?.[0].label).toBe(`QM-29: ${'x'.repeat(193)}`)
})

test("pages that can't be searched are not told to be missing", async () => {
  const { open } = openView({ searchConfluenceDocs: () => Promise.reject(new Error('The disk is full.')) })
  await open()
  await button('Add context').click()
  await page.getByRole('tab', { name: 'Confluence' }).click()
  await userEvent.keyboard('ferry')
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.')
  // An empty result and a failed search must look different, or people would think that the page
  // doesn't exist.
  expect(page.getByText('No matching docs').query()).toBeNull()
})

test('context that is attached or removed while other context is on its way stays so', async () => {
  // Holds the function that lets each waiting request go on, under the label when adding and under
  // the id when removing.
  const answers = new Map<string, () => void>()
  const onItsWay = (id: string) => new Promise<void>(resolve => answers.set(id, resolve))
  const { open } = openView({
    addBrainstormResource: async ({ resourceId, label }) => {
      await onItsWay(label)
      return { id: resourceId, resourceType: 'jira_project', resourceId, label } as BrainstormResource
    },
    removeBrainstormResource: async id => {
      await onItsWay(id)
      return { removed: true }
    },
  })
  const attached = () => [...side.element().querySelectorAll('.brainstorm-resource')].length
  await open()
  await button('Add context').click()
  await page.getByRole('tab', { name: 'Board' }).click()
  const labels = projects.map(({ key, name }) => `${key} — ${name}`)
  // Both are asked for before either is answered. If an answer were applied to the list as it was
  // at the click, the second would drop the first and the count would stay at 1.
  for (const label of labels) await page.getByRole('dialog').getByRole('button', { name: label }).click()
  for (const label of labels) answers.get(label)!()
  await expect.poll(attached).toBe(2)
  await userEvent.keyboard('{Escape}')
  for (const label of labels) await button(`Remove ${label}`).click()
  // Calling a missing entry would throw, so this also proves that both removals were sent.
  for (const { id } of projects) answers.get(id)!()
  await expect.poll(attached).toBe(0)
})

test('what was typed into notes and drafts outlasts the session, and newer notes are replaced only on request', async () => {
  // Read anew at each call, so changing `notes` later plays the part of the assistant writing
  // newer notes.
  const stored = { notes: 'Refunds by phone.' }
  const updateBrainstormContextMarkdown = vi.fn<QuartzMillBridge['updateBrainstormContextMarkdown']>(
    async ({ id, contextMarkdown }) => sessionOf(id, { contextMarkdown }),
  )
  const { open } = openView({
    getBrainstormSession: async id => ({
      session: sessionOf(id, { contextMarkdown: stored.notes }),
      resources: [],
    }),
    listBrainstormDrafts: async () => [draftOf()],
    updateBrainstormContextMarkdown,
  })
  const notes = side.getByRole('textbox', { name: 'Session notes' })
  await open()
  await button('Edit context notes').click()
  await notes.fill('Refunds online.')
  await button('Edit').click()
  await side.getByRole('textbox', { name: 'Title' }).fill('Refund at once')
  // The editor was opened on “Refunds by phone.”, so on saving, the stored text no longer equals
  // what the edit began with and the view must ask.
  stored.notes = 'Refunds by post.'
  await button('Back to sessions').click()
  await open()
  await expect.element(side.getByRole('textbox', { name: 'Title' })).toHaveValue('Refund at once')
  await expect.element(notes).toHaveValue('Refunds online.')
  // The draft's editor is open too and has its own Save. The notes stand last in the column, so
  // theirs is the last one.
  const save = side.getByRole('button', { name: 'Save' }).last()
  await save.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  // Cancelling the question keeps both the stored notes and the typed text, and so Save can be
  // pressed again.
  expect(updateBrainstormContextMarkdown).not.toHaveBeenCalled()
  await save.click()
  await button('Replace').click()
  await expect.element(side).toHaveTextContent('Refunds online.')
  expect(notes.query()).toBeNull()
  await expect.element(button('Copy notes as Markdown')).toHaveFocus()
})
