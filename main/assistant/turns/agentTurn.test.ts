import { beforeEach, expect, test } from 'vitest'
import { agentRequests } from '../../../shared/assistant/assistant'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import type { ChatBody, Gateway, Script } from '../../../test/gateway/gateway'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { listOpenRouterModels } from '../../gateway/models'
import { ask, testWindow } from '../../shell/testing'
import { listAgentMessagesForWorkspace } from '../../store/assistant/agentMessages'
import { getAgentContextNotes, saveAgentContextNotes } from '../../store/assistant/contextNotes'
import { listAgentProposals } from '../../store/assistant/proposals'
import { openTestStore } from '../../store/testing/openTestStore'
import { connect, mirrorTickets } from '../semantic/testing'

const { agentSendMessage, agentCancelTurn, agentListMessages } = agentRequests
const CHAT = 'POST /chat/completions'

let gateway: Gateway
const use = (name: string, input: object = {}) => ({ toolCalls: [{ name, arguments: input }] })

/** The models say this, one thing after the other. */
function answers(...said: ReturnType<Script>[]): void {
  let next = 0
  gateway.scripts = [() => said[Math.min(next++, said.length - 1)]]
}

let lastId = 0
const question = (message = 'What is stuck?', input: object = {}) => ({
  message,
  modelId: 'demo/steady',
  scope: { type: 'space' },
  history: [],
  userMessage: { id: `m${++lastId}`, role: 'user', content: message, createdAt: new Date().toISOString() },
  ...input,
})
const asked = () => gateway.asked(CHAT).map(({ body }) => body as unknown as ChatBody)
const toolResults = () =>
  asked()
    .at(-1)!
    .messages.filter(({ role }) => role === 'tool')
    .map(({ content }) => String(content))

beforeEach(async () => {
  openTestStore()
  gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  connect('jira', 'c')
})

test('an answer comes after a look at the tickets, tells how it gets on, and is kept', async () => {
  mirrorTickets('c', ['Ferry sails without its crew'])
  answers({ text: 'Let me look.', ...use('get_ticket', { ticketRef: 'pay-1' }) }, 'PAY-1 is stuck.')
  const window = testWindow()
  const result = await ask(agentSendMessage, question(), window)
  expect(result).toMatchObject({ message: { content: 'PAY-1 is stuck.' }, toolCallsUsed: ['get_ticket'] })
  expect(JSON.parse(toolResults()[0]!).ticket.title).toBe('Ferry sails without its crew')
  const told = window.told.map(({ payload }) => (payload as { progress: object }).progress)
  expect(told.filter(progress => !('text' in progress))).toEqual([
    { kind: 'status', message: 'Thinking…' },
    { kind: 'tool', toolName: 'get_ticket', detail: 'pay-1' },
    { kind: 'status', message: 'Working with tool results…' },
  ])
  expect((await ask(agentListMessages)).map(({ content }) => content)).toEqual([
    'What is stuck?',
    'PAY-1 is stuck.',
  ])
})

test.each([
  { name: 'a machine-made question leaves no trace', input: { ephemeral: true }, kept: [] },
  { name: 'a question asked again stands once', input: { skipPersistUserMessage: true }, kept: ['Done.'] },
])('$name', async ({ input, kept }) => {
  answers('Done.')
  await ask(agentSendMessage, question('Again', input))
  expect((await ask(agentListMessages)).map(({ content }) => content)).toEqual(kept)
})

test('a model that never stops asking has to answer with what it has', async () => {
  gateway.scripts = [({ tools }) => (tools ? use('no_such_tool') : 'I could not verify it.')]
  expect(await ask(agentSendMessage, question())).toMatchObject({
    message: { content: 'I could not verify it.' },
    iterationLimitReached: true,
    toolCallsUsed: Array(6).fill('no_such_tool'),
  })
  expect(asked()).toHaveLength(7)
  expect(toolResults()[0]).toBe('{"error":"Unknown tool: no_such_tool"}')
})

test('a question stays with the client it was asked for', async () => {
  mirrorTickets('c', ['Secret of the first client'])
  answers(use('propose_comment', { ticketRef: 'PAY-1', bodyMarkdown: 'Hello' }), 'Proposed.')
  const held = gateway.hold(CHAT)
  const window = testWindow()
  const answered = ask(agentSendMessage, question(), window)
  await held.arrived
  const before = window.told.length
  await ask(workspaceRequests.workspacesCreate, { name: 'Second client' })
  held.release()
  await answered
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
  const answered = expect(ask(agentSendMessage, question())).rejects.toThrow('Turn cancelled.')
  await held.arrived
  await ask(workspaceRequests.workspacesDelete, { workspaceId: id })
  held.release()
  await answered
  expect([listAgentMessagesForWorkspace(id), getAgentContextNotes(id)]).toEqual([[], ''])
})

test('a new question ends the one before, and can itself be stopped', async () => {
  answers('Too late.')
  const held = gateway.hold(CHAT)
  const first = ask(agentSendMessage, question())
  await held.arrived
  const second = expect(ask(agentSendMessage, question())).rejects.toThrow('Turn cancelled.')
  await expect(first).rejects.toThrow('Turn cancelled.')
  expect(await ask(agentCancelTurn, { turnKey: 'workspace' })).toEqual({ cancelled: true })
  await second
  expect(await ask(agentCancelTurn, { turnKey: 'workspace' })).toEqual({ cancelled: false })
  held.release()
})

test.each([
  { name: 'that has no tools', modelId: 'demo/plain' },
  { name: 'whose memory they would fill', modelId: 'demo/brief' },
])('a model $name is asked without them', async ({ modelId }) => {
  await listOpenRouterModels(gateway.apiKey)
  answers('Plain words.')
  expect((await ask(agentSendMessage, question('Hello', { modelId }))).message.content).toBe('Plain words.')
  expect(asked()).toMatchObject([
    { messages: [{ content: expect.stringContaining('can not call tools') }, {}] },
  ])
})

test('a long talk and long results are cut to what the model can hold', async () => {
  gateway.models[0]!.context_length = 16_000
  await listOpenRouterModels(gateway.apiKey)
  mirrorTickets('c', ['One', 'Two', 'Three'], 'word '.repeat(3_000))
  const read = (key: string) => use('get_ticket', { ticketRef: key })
  answers(read('PAY-1'), read('PAY-2'), read('PAY-3'), 'Read.')
  const history = Array.from({ length: 40 }, (_, place) => ({
    role: place % 2 ? 'assistant' : 'user',
    content: `${place} ${'talk '.repeat(400)}`,
  }))
  expect((await ask(agentSendMessage, question('Sum up', { history }))).message.content).toBe('Read.')
  const [first] = asked()
  const kept = first!.messages.length - 2
  expect(kept).toBeGreaterThan(5)
  expect(first!.messages[0]!.content).toContain(
    `Note: ${40 - kept} earlier conversation messages were omitted`,
  )
  expect(toolResults().map(result => result.length < 100)).toEqual([true, true, false])
})
