/*
 * Runs whole assistant turns against a test gateway whose first model takes on the habits and
 * refusals of different makers. A test sets those habits, scripts the replies with `answers` or
 * `gateway.scripts`, sends a question through `ask`, and then checks the answer or the requests
 * that reached the gateway. `openTalk` gives each test its own store and gateway, and the count in
 * `chats` grows over all questions asked within one test. Where a test changes the context length,
 * it lists the models afterwards, so that the new size is in place before the question is asked.
 */
import { beforeEach, expect, test } from 'vitest'
import { agentRequests } from '../../../shared/assistant/assistant'
import type { Gateway } from '../../../test/gateway/gateway'
import { errorBody, makerRefusal } from '../../../test/gateway/gatewayRefusal'
import {
  knowsNoChoice,
  type MakerRule,
  wantsIds,
  wantsObjects,
  wantsPersonFirst,
  wantsPlainNames,
  wantsThoughtsInTheirTalk,
  wantsToolsAnswered,
  wantsToolsWithCalls,
  wantsTurns,
  wantsWords,
} from '../../../test/gateway/makerRules'
import type { GatewayModel } from '../../../test/gateway/models'
import { listOpenRouterModels } from '../../gateway/models'
import { ask, testWindow } from '../../shell/testing'
import { mirrorTickets } from '../semantic/testing'
import { answers, chats, openTalk, question, toolResults, use } from './testing'

const { agentSendMessage } = agentRequests
const CHAT = 'POST /chat/completions'

let gateway: Gateway
beforeEach(async () => {
  gateway = await openTalk()
})

// The rows share one awkward talk, so each habit meets a text of blanks, a call without arguments
// and a call with broken JSON.
test.each<[string, Partial<GatewayModel>]>([
  ['wants its thoughts back', { signsThoughts: true }],
  ['sends its calls as one', { countsNoCalls: true }],
  ['gives its calls no ids', { namesNoCalls: true, refuses: [wantsIds] }],
  ['takes nothing but objects back', { refuses: [wantsObjects] }],
  ['wants people to wait for their turn', { refuses: [wantsTurns] }],
  ['takes no blanks back', { refuses: [wantsWords] }],
  ['wants a person to begin', { refuses: [wantsPersonFirst] }],
])('a model that %s looks things up twice and answers', async (_, habits) => {
  Object.assign(gateway.models[0]!, habits)
  mirrorTickets('c', ['Ferry sails without its crew'])
  const [lookup] = use('get_ticket', { ticketRef: 'PAY-1' }).toolCalls
  // An empty string instead of `{}`. The tool still has to run, and `asSentBack` writes `{}` in
  // its place when the reply goes back to the model.
  const [without] = use('list_tickets', '').toolCalls
  answers(
    gateway,
    { text: '\n\n', toolCalls: [without!, lookup!] },
    use('get_ticket', '{"ticketRef": PAY'),
    'PAY-1 is stuck.',
  )
  // The assistant speaks first here, and the question that follows makes two user messages in a
  // row. Both break the order that some of the rows insist on.
  const history = [
    { role: 'assistant', content: 'Ask me anything.' },
    { role: 'user', content: 'This was never answered.' },
  ]
  expect(await ask(agentSendMessage, question('What is stuck?', { history }))).toMatchObject({
    message: { content: 'PAY-1 is stuck.' },
    toolCallsUsed: ['list_tickets', 'get_ticket', 'get_ticket'],
  })
  // Broken arguments cost one call and not the turn: the error goes back as that tool's result,
  // and the model can still answer.
  expect(toolResults(gateway)).toEqual([
    expect.stringMatching(/^\[.*Ferry/),
    expect.stringMatching(/^\{"ticket".*Ferry/),
    '{"error":"Tool arguments were not valid JSON."}',
  ])
})

// Names are split at characters that no word has, and the first registered part wins:
// "get_ticket<|channel|>json" gives "get_ticket", "channel" and "json". The last row has its
// arguments encoded twice, as a JSON string that holds JSON.
test.each<[string, object | string]>([
  ['functions.get_ticket', { ticketRef: 'PAY-1' }],
  ['get_ticket<|channel|>json', { ticketRef: 'PAY-1' }],
  ['get_ticket', JSON.stringify('{"ticketRef":"PAY-1"}')],
])('a model that calls %s with %j gets what it means', async (written, input) => {
  mirrorTickets('c', ['Ferry sails without its crew'])
  answers(gateway, use(written, input), 'PAY-1 is stuck.')
  expect(await ask(agentSendMessage, question())).toMatchObject({ toolCallsUsed: ['get_ticket'] })
  expect(toolResults(gateway)).toEqual([expect.stringContaining('Ferry')])
})

// The number is that of all chat requests. Six rounds of tool calls and one closing request make
// 7, and each further rule costs one more attempt at the closing request.
test.each<[string, MakerRule[], number]>([
  ['without tools', [], 7],
  ['with tools that it may not use', [wantsToolsWithCalls], 8],
  ['with tools that it had better not use', [wantsToolsWithCalls, knowsNoChoice], 9],
])('a model that never stops asking has to answer with what it has, %s', async (_, refuses, requests) => {
  gateway.models[0]!.refuses = [wantsPlainNames, wantsToolsAnswered, ...refuses]
  gateway.scripts = [
    ({ messages }) => {
      // The opening request ends with a user message, too, but holds no more than two messages.
      // Between the rounds a tool's result comes last, so only the closing request passes both
      // checks.
      const isLast = messages.at(-1)!.role === 'user' && messages.length > 2
      return { ...use('functions.no_such_tool'), text: isLast ? 'I could not verify it.' : '' }
    },
  ]
  expect(await ask(agentSendMessage, question())).toMatchObject({
    message: { content: 'I could not verify it.' },
    iterationLimitReached: true,
    toolCallsUsed: Array(6).fill('functions.no_such_tool'),
  })
  expect(chats(gateway)).toHaveLength(requests)
  // No part of this name is registered, so `withToolNames` leaves it as written and the error
  // repeats it with its dot. In the call that is sent back, the dot becomes an underscore.
  expect(toolResults(gateway)[0]).toBe('{"error":"Unknown tool: functions.no_such_tool"}')
})

test('a model that thinks until nothing is left for its answer gets more to spend', async () => {
  answers(gateway, 'PAY-1 is stuck.')
  gateway.models[0]!.thinkingTokens = 9000
  expect((await ask(agentSendMessage, question())).message.content).toBe('PAY-1 is stuck.')
  // The first budget is the ceiling of 8192, which 9000 tokens of thought use up. `widerBudget`
  // then allows four times as much, 8192 × 4 = 32,768.
  expect(chats(gateway).map(({ max_tokens }) => max_tokens)).toEqual([8192, 32_768])
})

test('a model that says nothing at all is asked once more', async () => {
  answers(gateway, use('list_tickets'), '', 'None.')
  expect((await ask(agentSendMessage, question())).message.content).toBe('None.')
  // The last scripted reply repeats, so the second attempt is empty as well and the turn fails.
  // That makes two requests on top of the three before.
  answers(gateway, '')
  await expect(ask(agentSendMessage, question())).rejects.toThrow('returned an empty response')
  expect(chats(gateway)).toHaveLength(5)
  // A model that wrote something beside its tool calls may leave it at that.
  answers(gateway, { text: 'Noted.', ...use('list_tickets') }, '')
  expect((await ask(agentSendMessage, question())).message.content).toBe('Noted.')
  expect(chats(gateway)).toHaveLength(7)
})

test('a call that is cut off is told so, and those beside it run', async () => {
  gateway.models[0]!.refuses = [wantsObjects]
  mirrorTickets('c', ['Ferry sails without its crew'])
  // The text has 50,000 characters, about 12,500 tokens at four characters each, and so can't be
  // finished within a budget of 8192.
  const draft = { title: 'All of it', bodyMarkdown: 'and so on '.repeat(5000) }
  const toolCalls = [use('list_tickets'), use('propose_doc_draft', draft)].flatMap(said => said.toolCalls)
  answers(gateway, { toolCalls }, 'Shorter, then.')
  await ask(agentSendMessage, question())
  expect(toolResults(gateway)).toEqual([
    expect.stringContaining('Ferry'),
    expect.stringContaining('This call was cut off'),
  ])
})

test('whoever waits for a busy gateway reads how long', async () => {
  answers(gateway, 'Here.')
  gateway.on(CHAT, { status: 429, headers: { 'retry-after': '1' }, body: errorBody(429, 'Slow down.') }, 1)
  const window = testWindow()
  await ask(agentSendMessage, question(), window)
  const told = window.told.map(({ payload }) => (payload as { progress: object }).progress)
  // The status returns to "Thinking…" after the wait, so nobody goes on reading about a delay that
  // is over. Later progress doesn't matter here.
  expect(told.slice(0, 3)).toEqual(
    ['Thinking…', 'OpenRouter is busy, asking again in 1 s', 'Thinking…'].map(message => {
      return { kind: 'status', message }
    }),
  )
})

test('a long talk and long results are cut to what the model can hold beside its thoughts', async () => {
  Object.assign(gateway.models[0]!, { context_length: 16_000, signsThoughts: true })
  await listOpenRouterModels(gateway.apiKey)
  // Each description has 15,000 characters, or 3,750 tokens, which count as 4,125 with the safety
  // factor.
  mirrorTickets('c', ['One', 'Two', 'Three'], 'word '.repeat(3_000))
  const read = (key: string) => use('get_ticket', { ticketRef: key })
  answers(gateway, read('PAY-1'), read('PAY-2'), read('PAY-3'), 'Read.')
  // Each item is estimated at 501 tokens, 20,040 in all. That is within the usual history budget
  // of 24,000, so it is the model's 16,000 that forces items out.
  const history = Array.from({ length: 40 }, (_, place) => ({
    role: place % 2 ? 'assistant' : 'user',
    content: `${place} ${'talk '.repeat(400)}`,
  }))
  expect((await ask(agentSendMessage, question('Sum up', { history }))).message.content).toBe('Read.')
  const [first] = chats(gateway)
  const kept = first!.messages.filter(({ content }) => /^\d+ talk/.test(String(content))).length
  expect(kept).toBeGreaterThan(5)
  expect(first!.messages[0]!.content).toContain(
    `Note: ${40 - kept} earlier conversation messages were omitted`,
  )
  // Older results give way first. The newest stays readable, because the model hasn't seen it yet.
  expect(toolResults(gateway).map(result => result.length < 100)).toEqual([true, true, false])
})

test('a model that has its thoughts for one talk alone goes on when the talk had to be shortened', async () => {
  const habits = { signsThoughts: 'optional', refuses: [wantsThoughtsInTheirTalk()] } as const
  Object.assign(gateway.models[0]!, { context_length: 16_000, ...habits })
  await listOpenRouterModels(gateway.apiKey)
  mirrorTickets('c', ['One', 'Two', 'Three'], 'word '.repeat(3_000))
  const calls = ['PAY-1', 'PAY-2', 'PAY-3'].map(ticketRef => use('get_ticket', { ticketRef }))
  answers(gateway, ...calls, 'Read.')
  expect((await ask(agentSendMessage, question())).message.content).toBe('Read.')
  const thoughtsSent = chats(gateway).map(
    ({ messages }) => messages.filter(message => message.reasoning_details).length,
  )
  // Four replies take five requests: the third, with two thoughts, is refused and sent again with
  // none. The last one goes without thoughts, too.
  expect(thoughtsSent).toEqual([0, 1, 2, 0, 0])
})

test('a shortened talk that is refused with and without thoughts fails with the first reason', async () => {
  const wantsLess: MakerRule = ({ messages }) => {
    if (messages.filter(message => message.reasoning_details).length > 1)
      throw makerRefusal(400, 'Google AI Studio', 'The input token count exceeds the maximum.')
  }
  Object.assign(gateway.models[0]!, { context_length: 16_000, signsThoughts: true, refuses: [wantsLess] })
  await listOpenRouterModels(gateway.apiKey)
  mirrorTickets('c', ['One', 'Two'], 'word '.repeat(3_000))
  answers(gateway, ...['PAY-1', 'PAY-2'].map(ticketRef => use('get_ticket', { ticketRef })))
  // The retry without thoughts fails as well, since this model insists on them. The user has to
  // read about the size, which is what started the trouble.
  await expect(ask(agentSendMessage, question())).rejects.toThrow('The input token count exceeds')
})

test('what is too large for the model is cut to what fits, and short results beside it stay whole', async () => {
  gateway.models[0]!.context_length = 12_000
  await listOpenRouterModels(gateway.apiKey)
  mirrorTickets('c', ['One', 'Two', 'Three'], 'word '.repeat(3_000))
  // All four results arrive in one round, so there is no older one to give up. Three tickets count
  // as at least 12,375 tokens, more than the whole 12,000, and PAY-4 doesn't exist.
  const calls = ['PAY-1', 'PAY-2', 'PAY-3', 'PAY-4'].map(ticketRef => use('get_ticket', { ticketRef }))
  answers(gateway, { toolCalls: calls.flatMap(said => said.toolCalls) }, 'Read.')
  await ask(agentSendMessage, question())
  const cut = expect.stringMatching(/^\{"ticket".{2000,}word.*cut for length\)$/)
  expect(toolResults(gateway)).toEqual([cut, cut, cut, '{"error":"Ticket not found in scope: PAY-4"}'])
})
