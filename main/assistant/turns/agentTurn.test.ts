/*
 * Sends whole questions through the app's own requests to a test gateway, and checks what the user
 * is told, what is stored and what the gateway was sent. `openTalk` gives each test a fresh
 * gateway, and `answers` sets the model's replies in order. Where timing matters, a test holds the
 * gateway's reply, waits until the request has arrived, changes something, and only then lets the
 * reply go.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { agentRequests } from '../../../shared/assistant/assistant'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import type { Gateway } from '../../../test/gateway/gateway'
import { ask, testWindow } from '../../shell/testing'
import { listAgentMessagesForWorkspace } from '../../store/assistant/agentMessages'
import { getAgentContextNotes, saveAgentContextNotes } from '../../store/assistant/contextNotes'
import { listAgentProposals } from '../../store/assistant/proposals'
import { getPreferencesFromDb } from '../../store/workspaces/preferences'
import { connect, mirrorTickets } from '../semantic/testing'
import { answers, chats, openTalk, question, toolResults, use } from './testing'

/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory uses has to be
 * hoisted as well. It resolves at once unless a test says otherwise.
 */
const keyAnswered = vi.hoisted(() => vi.fn(async () => {}))
vi.mock('../../../platform/keyQuestion', async importOriginal => {
  // Only `keyAnswered` is replaced; the module's other exports stay real.
  return { ...(await importOriginal<object>()), keyAnswered }
})

const { agentSendMessage, agentCancelTurn, agentListMessages } = agentRequests
const CHAT = 'POST /chat/completions'

let gateway: Gateway
beforeEach(async () => {
  gateway = await openTalk()
})

test('an answer comes after a look at the tickets, tells how it gets on, and is kept', async () => {
  mirrorTickets('c', ['Ferry sails without its crew'])
  answers(gateway, { text: 'Let me look.', ...use('get_ticket', { ticketRef: 'pay-1' }) }, 'PAY-1 is stuck.')
  const window = testWindow()
  const result = await ask(agentSendMessage, question(), window)
  // The model's two replies become one message, joined by a blank line as in `toChatResult`.
  const whole = 'Let me look.\n\nPAY-1 is stuck.'
  expect(result).toMatchObject({ message: { content: whole }, toolCallsUsed: ['get_ticket'] })
  expect(JSON.parse(toolResults(gateway)[0]!).ticket.title).toBe('Ferry sails without its crew')
  const told = window.told.map(({ payload }) => (payload as { progress: object }).progress)
  // Pieces of the answer carry `text` and are filtered out, which leaves the steps in their order.
  expect(told.filter(progress => !('text' in progress))).toEqual([
    { kind: 'status', message: 'Thinking…' },
    { kind: 'tool', toolName: 'get_ticket', detail: 'pay-1' },
    { kind: 'status', message: 'Working with tool results…' },
  ])
  expect((await ask(agentListMessages)).map(({ content }) => content)).toEqual(['What is stuck?', whole])
})

// An ephemeral question stores neither itself nor its answer, while `skipPersistUserMessage`
// leaves out only the question.
test.each([
  { name: 'a machine-made question leaves no trace', input: { ephemeral: true }, kept: [] },
  {
    name: 'a question asked again stands once',
    input: { skipPersistUserMessage: true },
    kept: ['On it.\n\nDone.'],
  },
])('$name', async ({ input, kept }) => {
  answers(gateway, { text: 'On it.', ...use('list_tickets') }, 'Done.')
  const { message } = await ask(agentSendMessage, question('Again', input))
  // With nothing kept, the expected answer is "Done." alone: an ephemeral turn does not give back
  // the words that came with the tool call.
  expect(message.content).toBe(kept[0] ?? 'Done.')
  expect((await ask(agentListMessages)).map(({ content }) => content)).toEqual(kept)
})

test('the first model that a workspace asks is its own, until somebody chooses another', async () => {
  const chosen = () => getPreferencesFromDb('default').selectedModelId
  await ask(agentSendMessage, question())
  // Another model for a single question does not become the workspace's choice.
  await ask(agentSendMessage, question('Again', { modelId: 'demo/thinker' }))
  expect(chosen()).toBe('demo/steady')
  await ask(workspaceRequests.preferencesSetAgentSettings, { selectedModelId: 'demo/thinker' })
  await ask(agentSendMessage, question())
  expect(chosen()).toBe('demo/thinker')
})

test('a question stays with the client it was asked for', async () => {
  mirrorTickets('c', ['Secret of the first client'])
  answers(gateway, use('propose_comment', { ticketRef: 'PAY-1', bodyMarkdown: 'Hello' }), 'Proposed.')
  const held = gateway.hold(CHAT)
  const window = testWindow()
  const answered = ask(agentSendMessage, question(), window)
  // The question must be on its way before the workspace changes, or it would not be caught
  // between the two.
  await held.arrived
  const before = window.told.length
  await ask(workspaceRequests.workspacesCreate, { name: 'Second client' })
  held.release()
  await answered
  // The new workspace is now the open one, so the window hears nothing more of this turn. Its
  // proposal and both messages still go to the workspace where it began.
  expect(window.told).toHaveLength(before)
  expect(listAgentProposals('default')).toMatchObject([{ targetLabel: 'PAY-1 Secret of the first client' }])
  expect(listAgentMessagesForWorkspace('default')).toHaveLength(2)
  expect(await ask(agentListMessages)).toEqual([])
})

test('a deleted workspace takes its talks along, even one that still goes on', async () => {
  const { workspaces } = await ask(workspaceRequests.workspacesCreate, { name: 'Former client' })
  const { id } = workspaces.find(({ name }) => name === 'Former client')!
  connect('openrouter', 'other gateway', gateway)
  saveAgentContextNotes(id, 'Their secrets')
  const held = gateway.hold(CHAT)
  // The expectation is attached at once, since the turn fails while the test is still waiting for
  // other things, and a rejection that nobody handles would fail the run.
  const answered = expect(ask(agentSendMessage, question())).rejects.toThrow('Turn cancelled.')
  await held.arrived
  await ask(workspaceRequests.workspacesDelete, { workspaceId: id })
  held.release()
  await answered
  // The reply was let go after the deletion, so this also shows that a late answer writes nothing
  // back.
  expect([listAgentMessagesForWorkspace(id), getAgentContextNotes(id)]).toEqual([[], ''])
})

test('a new question ends the one before, and can itself be stopped', async () => {
  answers(gateway, 'Too late.')
  const held = gateway.hold(CHAT)
  const first = ask(agentSendMessage, question())
  await held.arrived
  const second = expect(ask(agentSendMessage, question())).rejects.toThrow('Turn cancelled.')
  await expect(first).rejects.toThrow('Turn cancelled.')
  expect(await ask(agentCancelTurn, { turnKey: 'workspace' })).toEqual({ cancelled: true })
  await second
  // No turn is left under this key, so there is nothing to cancel.
  expect(await ask(agentCancelTurn, { turnKey: 'workspace' })).toEqual({ cancelled: false })
  held.release()
})

test('a question can be stopped while the key store is still locked', async () => {
  let unlock = () => {}
  const unlocked = new Promise<void>(resolve => {
    unlock = resolve
  })
  // Only the next call waits for `unlocked`, which keeps the question from getting as far as the
  // gateway.
  keyAnswered.mockReturnValueOnce(unlocked)
  const answered = expect(ask(agentSendMessage, question())).rejects.toThrow('Turn cancelled.')
  await ask(agentCancelTurn, { turnKey: 'workspace' })
  // The turn ends while `unlocked` is still pending, so stopping does not depend on the key store.
  // Unlocking it afterwards must not bring the question back, hence the look at the messages
  // below.
  await answered
  unlock()
  await unlocked
  expect(await ask(agentListMessages)).toEqual([])
})

test.each([
  { name: 'that has no tools', modelId: 'demo/plain' },
  { name: 'whose memory they would fill', modelId: 'demo/brief' },
])('a model $name is asked without them', async ({ modelId }) => {
  answers(gateway, 'Plain words.')
  expect((await ask(agentSendMessage, question('Hello', { modelId }))).message.content).toBe('Plain words.')
  // One request with two messages: the system prompt with the notice that `TurnTalk` adds, and the
  // question. A first try with tools would show up here as a second request.
  expect(chats(gateway)).toMatchObject([
    { messages: [{ content: expect.stringContaining('can not call tools') }, {}] },
  ])
})
