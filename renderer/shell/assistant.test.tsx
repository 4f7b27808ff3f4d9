/*
 * Tests the AI assistant in a browser page, through the whole App on a stubbed bridge. openPage
 * renders the app and returns the means to play the back end: a sent message stays unanswered
 * until the test calls reply or fail, and tell passes on progress events. The tests act by
 * keyboard and mouse, then check what the page shows and what reached the bridge. A new workspace
 * id for each page and the forgetting of drafts before each test keep one test's talk out of the
 * next.
 */
import '../foundation/look/index.css'
import { createRoot } from 'react-dom/client'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type {
  AgentChatResult,
  AgentMessage,
  AgentSendMessageInput,
  AgentTurnProgress,
  AgentTurnProgressEvent,
} from '../../shared/assistant/assistant'
import type { BrainstormSession } from '../../shared/assistant/brainstorm'
import type { QuartzMillBridge } from '../../shared/contract'
import type { RiskFlag } from '../../shared/insights/radar'
import { installClickGuard } from '../foundation/layers/installClickGuard'
import { heldAnswer } from '../foundation/testing/heldAnswer'
import { visitOtherWindow } from '../foundation/testing/visitOtherWindow'
import { forgetDrafts } from '../foundation/useDraft'
import { connectionOf } from '../model/testing/connections'
import { sampleTicket } from '../model/testing/sampleTicket'
import { App } from './App'
import { bootstrapOf, stubBridge } from './testing/openShell'

const model = { id: 'steady', displayName: 'Steady', supportsTools: true }
/**
 * The content serves as the id too, so two messages with the same text would share an id.
 */
const messageOf = (role: AgentMessage['role'], content: string): AgentMessage => ({
  id: content,
  role,
  content,
  createdAt: new Date().toISOString(),
})

let workspace = 0
beforeEach(() => forgetDrafts())

/** Each test talks with an assistant of its own. */
async function openPage(answers: Partial<QuartzMillBridge> = {}) {
  const id = `w${++workspace}`
  const connections = ['jira', 'gitlab', 'openrouter'].map(each => connectionOf(each, id))
  // One held answer for each sent message. reply and fail settle the newest, so an earlier one has
  // to be settled before the next message is sent.
  const replies: ReturnType<typeof heldAnswer<AgentChatResult>>[] = []
  // Does nothing until the app subscribes, and nothing again once it has unsubscribed.
  let tell: (event: AgentTurnProgressEvent) => void = () => {}
  const sendAgentMessage = vi.fn((_: AgentSendMessageInput) => {
    replies.push(heldAnswer())
    return replies.at(-1)!.answer
  })
  // The answers of a test are spread last, so they replace the defaults given here.
  const bridge = stubBridge({
    bootstrap: async () => bootstrapOf(id, { connections }),
    listOpenRouterModels: async () => [model],
    listJiraTickets: async () => [
      sampleTicket({ key: 'PAY-1', title: 'Refund twice', updatedAt: new Date().toISOString() }),
    ],
    // Never settles, so the edit metadata of a ticket stays pending for the whole test.
    getJiraEditMetadata: () => new Promise(() => {}),
    onAgentTurnProgress: listener => {
      tell = listener
      return () => {
        tell = () => {}
      }
    },
    sendAgentMessage,
    ...answers,
  })
  // Has to be in place before the app renders. Being configurable, the property can be defined
  // anew by the next test; otherwise that would throw.
  Object.defineProperty(window, 'quartzMill', { value: bridge, configurable: true })
  await page.viewport(1120, 720)
  const place = document.createElement('div')
  place.style.height = '100vh'
  document.body.replaceChildren(place)
  const root = createRoot(place)
  root.render(<App />)
  onTestFinished(() => root.unmount())
  onTestFinished(installClickGuard())
  // Waits for the shell to be ready, so that a test doesn't press its shortcut too early.
  await expect.element(button('Open AI agent')).toBeVisible()
  return {
    sendAgentMessage,
    sent: () => sendAgentMessage.mock.calls.map(([{ message }]) => message),
    tell: (progress: AgentTurnProgress) => tell({ turnKey: 'workspace', progress }),
    reply: (content: string, rest: Partial<AgentChatResult> = {}) =>
      replies.at(-1)!.give({ message: messageOf('assistant', content), toolCallsUsed: [], ...rest }),
    fail: (text: string) => replies.at(-1)!.fail(new Error(text)),
  }
}

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Locators look the element up at each use, so these constants serve every test although each
 * renders a page of its own.
 */
const field = page.getByRole('textbox', { name: 'Message' })
const thread = page.getByRole('log')
const toggle = () => userEvent.keyboard('{Control>}j{/Control}')
/**
 * A closed rail takes its field out of the document, so absence shows that it has finished
 * closing.
 */
const slidOut = () => expect.element(field).not.toBeInTheDocument()

test('an answer is written to its end behind a closed rail, and can be watched again', async () => {
  const { tell, reply, sent } = await openPage()
  await toggle()
  await userEvent.keyboard('What is stuck?{Enter}')
  tell({ kind: 'token', text: 'Let me look.' })
  await toggle()
  await slidOut()
  // These events come while the rail is closed. The full text after it is opened again shows that
  // none was lost.
  tell({ kind: 'tool', toolName: 'get_ticket', detail: 'PAY-1' })
  tell({ kind: 'token', text: 'PAY-1 is' })
  await toggle()
  await expect.element(page.getByText('Using get ticket · PAY-1')).toBeVisible()
  await expect.element(thread).toHaveTextContent('What is stuck?Let me look.PAY-1 is')
  await expect.element(button('Stop')).toBeVisible()
  // This status says Thinking… while parts of the answer stream in, and speaks the answer only
  // when it is complete.
  const spoken = () => document.querySelector('.agent-panel [role="status"] > .unseen')?.textContent
  await expect.poll(spoken).toBe('Thinking…')
  reply('PAY-1 is stuck.')
  await expect.poll(spoken).toBe('PAY-1 is stuck.')
  await expect.element(thread).toHaveTextContent(/PAY-1 is stuck\.$/)
  expect(button('Stop').query()).toBeNull()
  expect(sent()).toEqual(['What is stuck?'])
})

test('what other screens ask waits for the answer before it, and the last of several goes out behind a closed rail', async () => {
  // Held back so that the first question is asked before there is a model to send it to.
  const models = heldAnswer<(typeof model)[]>()
  const { sent, reply } = await openPage({ listOpenRouterModels: () => models.answer })
  // Asks by way of Control+K, not in the assistant's own field.
  const ask = async (question: string) => {
    await userEvent.keyboard('{Control>}k{/Control}')
    await userEvent.keyboard(`${question}{ArrowUp}{Enter}`)
  }
  await ask('First')
  expect(sent()).toEqual([])
  models.give([model])
  await expect.poll(sent).toEqual(['First'])
  // The first question is still unanswered, so this one waits. The third then takes its place, and
  // the reply releases only the third.
  await ask('Second')
  await ask('Third')
  await toggle()
  reply('Done.')
  await expect.poll(sent).toEqual(['First', 'Third'])
  reply('Done too.')
  await slidOut()
  await toggle()
  await expect.element(thread).toBeVisible()
  // Opening the rail again must not send the waiting question a second time.
  expect(sent()).toHaveLength(2)
})

test('an answer that was asked for before a reload appears when it is stored', async () => {
  const stored = [messageOf('user', 'Why?')]
  // Each reading gets a copy, so a message stored later is seen only if the app reads the list
  // again.
  const { tell } = await openPage({ listAgentMessages: async () => [...stored] })
  await toggle()
  await expect.element(thread).toHaveTextContent(/Why\?$/)
  // This page sent nothing itself, so there is no held answer to give. The token is its only sign
  // that a turn is running.
  tell({ kind: 'token', text: 'Because.' })
  stored.push(messageOf('assistant', 'Because.'))
  await expect.element(thread).toHaveTextContent('Why?Because.')
})

test('a ticket is asked about only when the user sends it, and in its scope', async () => {
  const { sendAgentMessage, reply } = await openPage()
  await toggle()
  // This draft has to survive: the question about the ticket is added below it.
  await userEvent.keyboard('Half a thought')
  await page.getByRole('button', { name: 'Refund twice' }).click()
  const ask = page.getByRole('complementary', { name: 'Task panel' }).getByRole('button', { name: /^Ask/ })
  // Pressed twice, yet the question may stand there once. The pattern allows no question mark
  // after the one behind PAY-1, so a second copy would fail.
  await ask.click()
  await ask.click()
  await expect
    .element(field)
    .toHaveValue(expect.stringMatching(/^Half a thought\n\nWhat's the real status of PAY-1\?[^?]*$/))
  expect(sendAgentMessage).not.toHaveBeenCalled()
  await button('Send message').click()
  expect(sendAgentMessage.mock.lastCall?.[0].scope).toMatchObject({ type: 'ticket' })
  reply('Fine.')
  // Pressing the scope takes the ticket away, so the next question is about the space. The two
  // empty objects require a history of exactly two messages, the question and its answer.
  await page.getByRole('button', { name: 'Ticket · PAY-1' }).click()
  await userEvent.keyboard('And the others?{Enter}')
  expect(sendAgentMessage.mock.lastCall?.[0]).toMatchObject({ scope: { type: 'space' }, history: [{}, {}] })
})

// 8001 characters are one more than allowed. What a row leaves out is filled in by the defaults of
// the test, so each row breaks one condition only.
test.each([
  { name: 'too long', question: 'x'.repeat(8001), reason: 'A message can have 8000 characters at most.' },
  { name: 'without a model', models: [], reason: 'Select a model before sending messages.' },
])('a question $name stays where it was written', async ({ question = 'Why?', models = [model], reason }) => {
  const { sent } = await openPage({ listOpenRouterModels: async () => models })
  await toggle()
  await field.fill(question)
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent(reason)
  await expect.element(field).toHaveValue(question)
  expect(sent()).toEqual([])
})

// The first two rows both speak of cancelling, but only the exact notice of a cancelled turn is
// shown as stopped; the plan's message appears in its own words. The last column says whether the
// question was stored before the failure.
test.each([
  { error: 'Turn cancelled.', shown: /^Stopped\./, stored: true },
  { error: 'Your plan was cancelled. Add a payment method.', shown: /^Your plan/, stored: true },
  { error: 'Connect OpenRouter before chatting with the assistant.', shown: /^Connect/, stored: false },
])('after "$error" the question can be asked again, and is stored once', async ({ error, shown, stored }) => {
  // Handed out as the same array, so a question pushed later is in it at the next reading.
  const kept: AgentMessage[] = []
  const { sendAgentMessage, fail, reply } = await openPage({ listAgentMessages: async () => kept })
  await toggle()
  await userEvent.keyboard('Why?{Enter}')
  const [question] = sendAgentMessage.mock.lastCall!
  if (stored) kept.push(question.userMessage)
  fail(error)
  await expect.element(page.getByText(shown)).toBeVisible()
  await expect.element(field).toHaveValue('')
  await button('Retry').click()
  await expect.poll(() => sendAgentMessage.mock.calls.length).toBe(2)
  // The retry repeats the question with the same message. If that is stored already, the flag
  // keeps it from being stored twice.
  expect(sendAgentMessage.mock.lastCall).toEqual([
    stored ? { ...question, skipPersistUserMessage: true } : question,
  ])
  reply('Because.')
  await expect.element(thread).toHaveTextContent('Why?Because.')
})

test('Enter makes one conversation, Escape none', async () => {
  const createAgentConversation = vi.fn(async (title: string) => ({
    id: title,
    title,
    createdAt: '',
    updatedAt: '',
  }))
  await openPage({ createAgentConversation })
  await toggle()
  await button('New named conversation').click()
  // Escape drops the name, so this title must not turn up among the calls below.
  await userEvent.keyboard('Not this{Escape}')
  await button('New named conversation').click()
  await userEvent.keyboard('Release')
  // The half-written name has to outlast the visit: what is typed afterwards completes it to
  // Release notes, in a single call.
  visitOtherWindow()
  await userEvent.keyboard(' notes{Enter}')
  await expect
    .element(page.getByRole('combobox', { name: 'Conversation' }))
    .toHaveTextContent('Release notes')
  expect(createAgentConversation.mock.calls).toEqual([['Release notes']])
})

test('whoever clears or deletes a conversation goes on beside it', async () => {
  const [createdAt, updatedAt] = ['', '']
  await openPage({
    listAgentConversations: async () => [{ id: 'old', title: 'Old', createdAt, updatedAt }],
    listAgentMessages: async () => [messageOf('user', 'Why?')],
    clearAgentMessages: async () => {},
    deleteAgentConversation: async () => {},
  })
  await toggle()
  const conversation = page.getByRole('combobox', { name: 'Conversation' })
  await conversation.click()
  await page.getByRole('option', { name: 'Old' }).click()
  await button('Clear messages in this conversation').click()
  // The first press only asks for confirmation; this one clears.
  await button('Clear').click()
  // The keyboard must land somewhere useful once the confirmation is gone: in the field after
  // clearing, on the choice of conversation after deleting.
  await expect.element(field).toHaveFocus()
  await button('Delete this conversation and its messages').click()
  await button('Delete').click()
  await expect.element(conversation).toHaveFocus()
})

test('a list of models that failed is read again by a question, and by hand', async () => {
  const plain = { id: 'a', displayName: 'A', supportsTools: false }
  // The first reading fails before anything is asked, the second is caused by the question, and
  // the third, by Retry, succeeds. The list then begins with a model without tools, yet Steady has
  // to be chosen.
  const listOpenRouterModels = vi
    .fn<QuartzMillBridge['listOpenRouterModels']>()
    .mockRejectedValueOnce(new Error('OpenRouter is away.'))
    .mockRejectedValueOnce(new Error('OpenRouter is away.'))
    .mockResolvedValue([plain, model])
  const { sendAgentMessage } = await openPage({ listOpenRouterModels })
  await toggle()
  await expect.element(page.getByRole('alert')).toHaveTextContent('OpenRouter is away.')
  await userEvent.keyboard('Why?{Enter}')
  await expect.poll(() => listOpenRouterModels.mock.calls.length).toBe(2)
  await expect.element(page.getByRole('alert')).toHaveTextContent('OpenRouter is away.')
  await expect.element(field).toHaveValue('Why?')
  expect(sendAgentMessage).not.toHaveBeenCalled()
  await button('Retry').click()
  await expect.element(page.getByRole('combobox', { name: 'Model' })).toHaveTextContent('Steady')
  // Retry was clicked last, so the field needs the focus again before Enter can send the question
  // that it kept.
  await field.click()
  await userEvent.keyboard('{Enter}')
  expect(sendAgentMessage.mock.lastCall?.[0]).toMatchObject({ message: 'Why?', modelId: 'steady' })
})

test('a question of another screen is about what is chosen, is read without records, and goes out once', async () => {
  const flag: RiskFlag = {
    id: 'f',
    kind: 'stuck_ticket',
    targetId: 'PAY-1',
    title: 'PAY-1 is stuck',
    evidence: { days: 9 },
    computedAt: new Date().toISOString(),
    state: 'open',
    dedupeKey: 'f',
  }
  const { sendAgentMessage, reply } = await openPage({ listRiskFlags: async () => [flag] })
  await page.getByRole('button', { name: 'Refund twice' }).click()
  const panel = page.getByRole('complementary', { name: 'Task panel' })
  await panel.getByRole('button', { name: /^Ask/ }).click()
  await userEvent.keyboard('{Enter}')
  expect(sendAgentMessage.mock.lastCall?.[0].scope).toMatchObject({ type: 'ticket' })
  // Settles the question about the ticket, so that the next one doesn't have to wait for it.
  reply('Fine.')
  await panel.getByRole('button', { name: 'Close' }).click()
  // A double click may send one question only: with the earlier one about the ticket, that makes
  // two calls.
  await button('Explain').dblClick()
  await expect.poll(() => sendAgentMessage.mock.calls.length).toBe(2)
  const { message, userMessage, scope } = sendAgentMessage.mock.lastCall![0]
  // The message carries the evidence as JSON, while the user's own message stays readable: the
  // pattern forbids braces and underscores, so neither the record nor a name like stuck_ticket may
  // appear in it.
  expect(message).toContain('{"days":9}')
  expect(userMessage.content).toMatch(/^The risk radar flagged: PAY-1 is stuck\. [^{_]+$/)
  expect(scope).toMatchObject({ type: 'space' })
  // What is asked next isn't about the ticket of the earlier question either.
  await expect.poll(() => page.getByText('Ticket · PAY-1').elements()).toEqual([])
  reply('It waits for a review.')
  await expect.element(thread).toHaveTextContent(/It waits for a review\.$/)
})

test('the next question is typed while an answer runs, and gone on with when the assistant is opened again', async () => {
  const { sent, reply } = await openPage()
  await toggle()
  // The second Enter comes while the first answer is still due, so it must leave the text in the
  // field and send nothing.
  await userEvent.keyboard('First{Enter}And the next{Enter}')
  await expect.element(field).toHaveValue('And the next')
  expect(sent()).toEqual(['First'])
  await toggle()
  await slidOut()
  reply('Done.')
  await toggle()
  // Typing goes on at the end of the kept draft, which gives one question out of both parts.
  await userEvent.keyboard(' one?{Enter}')
  await expect.poll(sent).toEqual(['First', 'And the next one?'])
})

test('the assistant makes room for a brainstorm, and comes back without taking the keyboard', async () => {
  const session = { id: 's', title: 'Refunds', status: 'active', updatedAt: '' } as BrainstormSession
  await openPage({
    listBrainstormSessions: async () => [session],
    // Never settles; the test needs the session to be opened, not loaded.
    getBrainstormSession: () => new Promise(() => {}),
    listBrainstormMessages: async () => [],
    listBrainstormDrafts: async () => [],
  })
  await button('Brainstorm').click()
  await toggle()
  await expect.element(field).toHaveFocus()
  await page.getByRole('button', { name: 'Refunds' }).click()
  await slidOut()
  await button('Back to sessions').click()
  await expect.element(field).toBeVisible()
  // The rail came back by itself here, so it must not take the focus. Closed and opened by the
  // user, as below, it does.
  await expect.element(field).not.toHaveFocus()
  await toggle()
  await toggle()
  await expect.element(field).toHaveFocus()
})

test('on a zoomed page the navigation gives the view its room while the assistant is open', async () => {
  await openPage()
  // A smaller viewport stands in for the zoom, which leaves a page fewer pixels of its own.
  await page.viewport(720, 460)
  await toggle()
  await expect.element(field).toHaveFocus()
  // Of the 720 pixels, 440 are left to the view and 280 to what stands beside it. The navigation
  // is gone meanwhile, and returns when the rail closes.
  await expect.poll(() => document.querySelector('.canvas')!.clientWidth).toBe(440)
  expect(button('Board').query()).toBeNull()
  await toggle()
  await expect.element(button('Board')).toBeVisible()
})
