/*
 * Puts the chat calls, streamed and whole, before a test gateway and checks what they return, how
 * often they ask and for how many tokens. A reaction set with `on` is met first, as often as its
 * count says; then the gateway answers from its scripts. So a repeated request shows both in the
 * number of requests and in the scripted text that comes back.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { AskedRequest } from '../../test/gateway/gateway'
import { errorBody } from '../../test/gateway/gatewayRefusal'
import { breakOff } from '../../test/gateway/habits'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import type { Reaction } from '../../test/support/site/interceptions'
import { sleep } from '../http/sleep'
import { openTestStore } from '../store/testing/openTestStore'
import { type ChatRequest, createOpenRouterChatCompletion } from './chat'
import { createOpenRouterChatCompletionStream } from './chatStream'
import { listOpenRouterModels } from './models'
import { transcribeAudioViaOpenRouter } from './transcribeAudio'

// Spied on, `sleep` can be told to return at once, so the waits between two tries take no time.
vi.mock('../http/sleep', { spy: true })
beforeAll(() => void openTestStore())
// The mock is itself a function, and Vitest would call a function returned here as the clean-up of
// the test; `void` prevents that. The reset comes first, since it would wipe out the resolved
// value.
beforeEach(() => void vi.mocked(sleep).mockReset().mockResolvedValue())

const CHAT = 'POST /chat/completions'
const tool = (name: string) => ({
  type: 'function' as const,
  function: { name, description: '', parameters: {} },
})
const question = (request: Partial<ChatRequest> = {}): ChatRequest => ({
  model: 'demo/steady',
  messages: [{ role: 'user', content: 'Where is Jörg?' }],
  ...request,
})
/**
 * Letters such as ö take two bytes in UTF-8 and the dash takes three, so a stream cut into bytes
 * splits them, and decoding each piece by itself would spoil the text.
 */
const answerText = 'Jörg ist im Café — à bientôt.'

test.each(['bytes', 'whole'] as const)('reads a stream that arrives in %s', async pace => {
  const toolCalls = [
    { name: 'search_tickets', arguments: { query: 'Zürich', limit: 5 } },
    { name: 'read_doc', arguments: { title: 'Übergabe' } },
  ]
  const gateway = await openTestGateway({ pace, scripts: [() => ({ text: answerText, toolCalls })] })
  const heard: string[] = []
  const result = await createOpenRouterChatCompletionStream(
    gateway.apiKey,
    question({ model: 'demo/thinker', tools: [tool('search_tickets'), tool('read_doc')] }),
    { onToken: text => heard.push(text) },
  )
  expect(heard.join('')).toBe(answerText)
  // Holds that the text came in pieces, not as one token at the end.
  expect(heard.length).toBeGreaterThan(3)
  expect(result.finishReason).toBe('tool_calls')
  expect(result.message.content).toBe(answerText)
  expect(
    result.message.tool_calls?.map(call => [call.function.name, JSON.parse(call.function.arguments)]),
  ).toEqual(toolCalls.map(call => [call.name, call.arguments]))
})

test('a stream of tool calls alone has no text', async () => {
  const { apiKey } = await openTestGateway({
    scripts: [() => ({ toolCalls: [{ name: 'a', arguments: {} }] })],
  })
  const { message } = await createOpenRouterChatCompletionStream(apiKey, question({ tools: [tool('a')] }))
  // No text is `null` and not an empty string, and the arguments stay JSON text, `'{}'` even when
  // there are none.
  expect(message).toMatchObject({ content: null, tool_calls: [{ function: { name: 'a', arguments: '{}' } }] })
})

const event = (payload: object) => `data: ${JSON.stringify(payload)}\n\n`
/**
 * A piece of an answer without a `finish_reason` or `[DONE]` after it, so a stream of this alone
 * is unfinished.
 */
const word = event({ choices: [{ delta: { content: 'Once ' } }] })
const failure = event(errorBody(502, 'The model went away.'))
const brokenOff = 'The model broke off in the middle of its answer.'
/**
 * The affordable number stands only within the message, perhaps with a comma, so it has to be read
 * out of the text: `1,000` becomes 1000.
 */
const afford = (tokens: string) => errorBody(402, `You requested 900 tokens, but can only afford ${tokens}.`)

interface Trouble {
  name: string
  reaction: Reaction<AskedRequest>
  /**
   * How many requests meet the reaction before the script answers, one if left out.
   */
  times?: number
  /** How often the gateway is asked. */
  asked: number
  /** What it is asked for in the end. */
  maxTokens?: number
  /**
   * Part of the message that the call must fail with; without it the call has to end in
   * `answerText`.
   */
  error?: string
}

/**
 * Each call starts with 4000 tokens. A 402 that names 1,000 is followed by one more request with
 * 1000; if that is refused too, the call fails after two. With 255 there is no second request, so
 * the last one still asked for 4000.
 */
const troubles: Trouble[] = [
  {
    name: 'asks again after a rate limit',
    reaction: { status: 429, headers: { 'retry-after': '2' }, body: errorBody(429, 'Slow down.') },
    asked: 2,
  },
  {
    name: 'shows what the gateway says to a refused text, and not that the key is bad',
    reaction: { status: 403, body: errorBody(403, 'Your input was flagged.') },
    asked: 1,
    error: 'Your input was flagged.',
  },
  {
    name: 'never repeats a refused key',
    reaction: { status: 401, body: errorBody(401, 'User not found.') },
    asked: 1,
    error: 'OpenRouter rejected the saved API key. Reconnect and try again.',
  },
  {
    name: 'takes a refusal without a readable body by its status',
    reaction: { status: 404, body: '<html>' },
    asked: 1,
    error: 'OpenRouter request failed with HTTP 404.',
  },
  {
    name: 'asks for as much as the credits pay for',
    reaction: { status: 402, body: afford('1,000') },
    asked: 2,
    maxTokens: 1000,
  },
  {
    name: 'asks for less only once',
    reaction: { status: 402, body: afford('1000') },
    times: 9,
    asked: 2,
    maxTokens: 1000,
    error: 'can only afford 1000.',
  },
  {
    name: 'does not pay for an answer too short to be of use',
    reaction: { status: 402, body: afford('255') },
    asked: 1,
    error: 'can only afford 255.',
  },
]

test.each(troubles)('$name', async ({ reaction, times = 1, asked, maxTokens = 4000, error }) => {
  for (const ask of [createOpenRouterChatCompletion, createOpenRouterChatCompletionStream]) {
    const gateway = await openTestGateway({ scripts: [() => answerText] })
    gateway.on(CHAT, reaction, times)
    const answered = ask(gateway.apiKey, question({ maxTokens: 4000 }))
    if (error) await expect(answered).rejects.toThrow(error)
    else expect((await answered).message.content).toBe(answerText)
    expect(gateway.asked(CHAT)).toHaveLength(asked)
    expect(gateway.asked(CHAT).at(-1)!.body.max_tokens).toBe(maxTokens)
  }
})

// Text given to `onToken` cannot be taken back, so a stream may be begun again only while nothing
// was shown. `failure` alone leads to a second request, `word + failure` to an error after the
// first; a piece with empty content counts as nothing shown.
test.each([
  { name: 'begins a stream again that failed before its first word', events: failure, asked: 2 },
  {
    name: 'never begins a stream again of which something was shown',
    events: word + failure,
    asked: 1,
    error: 'The model went away.',
  },
  {
    name: 'begins a stream again that ended before anything was said',
    events: event({ choices: [{ delta: { content: '' } }] }),
    asked: 2,
  },
  { name: 'takes no half answer for a whole one', events: word, asked: 1, error: brokenOff },
  {
    name: 'takes no answer that failed for a whole one',
    events: `${word}${event({ choices: [{ delta: {}, finish_reason: 'error' }] })}data: [DONE]\n\n`,
    asked: 1,
    error: brokenOff,
  },
  {
    name: 'never pays twice for what was shown',
    events: word + event(afford('1000')),
    asked: 1,
    error: 'can only afford 1000.',
  },
])('$name', async ({ events, asked, error }) => {
  const gateway = await openTestGateway({ scripts: [() => answerText] })
  gateway.on(CHAT, { headers: { 'content-type': 'text/event-stream' }, body: events }, 1)
  const heard: string[] = []
  const answered = createOpenRouterChatCompletionStream(gateway.apiKey, question(), {
    onToken: text => heard.push(text),
  })
  if (error) await expect(answered).rejects.toThrow(error)
  else expect((await answered).message.content).toBe(answerText)
  expect(heard.join('')).toBe(error ? 'Once ' : answerText)
  expect(gateway.asked(CHAT)).toHaveLength(asked)
})

test.each([
  { name: 'before the answer begins', pace: 'whole' as const },
  { name: 'in the middle of it', pace: 'words' as const },
])('a stopped answer ends as cancelled, $name', async ({ pace }) => {
  const gateway = await openTestGateway({ pace, scripts: [() => answerText] })
  const stop = new AbortController()
  // With `whole` the request is held back and the stop comes once it has arrived, before any
  // answer; with `words` the first token brings the stop.
  const held = pace === 'whole' ? gateway.hold(CHAT) : undefined
  void held?.arrived.then(() => stop.abort())
  const answered = createOpenRouterChatCompletionStream(
    gateway.apiKey,
    question(),
    { onToken: () => stop.abort() },
    stop.signal,
  )
  await expect(answered).rejects.toThrow('Sync cancelled.')
  // Released only after the rejection, which shows that stopping does not wait for the gateway.
  held?.release()
  expect(gateway.asked(CHAT)).toHaveLength(1)
})

test('gives a model that thinks first the room for an answer', async () => {
  const gateway = await openTestGateway({ scripts: [() => answerText] })
  // `&&=` sets the number just for models that have one already, so the others still do not think.
  for (const model of gateway.models) model.thinkingTokens &&= 9000
  const { message } = await createOpenRouterChatCompletion(
    gateway.apiKey,
    question({ model: 'demo/thinker', maxTokens: 900 }),
  )
  expect(message.content).toBe(answerText)
  // 900 tokens do not cover 9000 of thinking, so the second request asks for 16,000 more: 900 +
  // 16,000 = 16,900, which leaves room for the answer.
  expect(gateway.asked(CHAT).map(({ body }) => body.max_tokens)).toEqual([900, 16_900])
})

test('asks no model for a longer answer than it gives', async () => {
  const gateway = await openTestGateway({ scripts: [() => answerText] })
  for (const model of gateway.models) model.top_provider = { max_completion_tokens: 2000 }
  // Listed after the limit was set, as an earlier list would not hold the 2000.
  await listOpenRouterModels(gateway.apiKey)
  for (const ask of [createOpenRouterChatCompletion, createOpenRouterChatCompletionStream]) {
    const { message } = await ask(gateway.apiKey, question({ maxTokens: 4000 }))
    expect(message.content).toBe(answerText)
  }
  const audio = { model: 'demo/listener', audioBase64: '', format: 'wav' }
  expect(await transcribeAudioViaOpenRouter(gateway.apiKey, audio)).toMatchObject({ text: answerText })
})

test('a model that declines is heard in a talk, and a failure everywhere else', async () => {
  const text = "I can't help with that."
  const { apiKey } = await openTestGateway({ scripts: [() => ({ text, isRefusal: true })] })
  const onToken = vi.fn()
  const { message } = await createOpenRouterChatCompletionStream(apiKey, question(), { onToken })
  // In a stream the refusal is both the content and what `onToken` heard; the calls below reject
  // with the same text, so their callers cannot take it for a result.
  expect([message.content, onToken.mock.calls.flat().join('')]).toEqual([text, text])
  await expect(createOpenRouterChatCompletion(apiKey, question())).rejects.toThrow(text)
  const audio = { model: 'demo/listener', audioBase64: '', format: 'wav' }
  await expect(transcribeAudioViaOpenRouter(apiKey, audio)).rejects.toThrow(text)
})

test('an answer that is held back, or fails, says why', async () => {
  const gateway = await openTestGateway()
  const filtered = "The model's answer was held back by a content filter."
  gateway.on(CHAT, breakOff('error', 0, 'Overloaded.'), 1)
  await expect(createOpenRouterChatCompletion(gateway.apiKey, question())).rejects.toThrow('Overloaded.')
  gateway.on(CHAT, breakOff('content_filter', 0), 1)
  await expect(createOpenRouterChatCompletion(gateway.apiKey, question())).rejects.toThrow(filtered)
  // Empty content alone would have the stream begun again, as tested above; the `finish_reason`
  // makes it final.
  const events = event({ choices: [{ delta: { content: '' }, finish_reason: 'content_filter' }] })
  gateway.on(CHAT, { headers: { 'content-type': 'text/event-stream' }, body: events })
  await expect(createOpenRouterChatCompletionStream(gateway.apiKey, question())).rejects.toThrow(filtered)
  // Three calls and three requests: none of these endings leads to a second try.
  expect(gateway.asked(CHAT)).toHaveLength(3)
})

test.each([
  ['nothing came but the blanks that keep a connection open', '\n\n         \n'],
  ['a failure came after them, under a good status', `\n\n${JSON.stringify(errorBody(503, 'Overloaded'))}`],
])('asks again where %s', async (_, body) => {
  const gateway = await openTestGateway({ scripts: [() => answerText] })
  gateway.on(CHAT, { body }, 1)
  const { message } = await createOpenRouterChatCompletion(gateway.apiKey, question())
  expect([message.content, gateway.asked(CHAT).length]).toEqual([answerText, 2])
})

test('shows an error that came under a good status', async () => {
  const gateway = await openTestGateway()
  gateway.on(CHAT, { body: errorBody(400, 'Provider returned error') }, 1)
  await expect(createOpenRouterChatCompletion(gateway.apiKey, question())).rejects.toThrow(
    'Provider returned error',
  )
  // A body that is no JSON ends in the message for an empty response.
  gateway.on(CHAT, { body: '<html>' }, 1)
  await expect(createOpenRouterChatCompletion(gateway.apiKey, question())).rejects.toThrow(
    'OpenRouter returned an empty response.',
  )
})

const overflow = 'prompt is too long: 213423 tokens > 200000 maximum'
const failed = 'Provider returned error'

// `raw` takes the place of the general message only, under the provider's name if there is one. An
// error is found in JSON, also within a list, blanks are drawn together, and HTML is ignored. Long
// text is cut to 300 characters in all: 8 for the name, colon and space of `Novita: `, 291 of the
// text and the `…`.
test.each<[string, object, string]>([
  [
    failed,
    { provider_name: 'Anthropic', raw: JSON.stringify({ error: { message: overflow } }) },
    `Anthropic: ${overflow}`,
  ],
  [
    failed,
    { provider_name: 'Google', raw: `[{"error": {"message": "${overflow}"}}]` },
    `Google: ${overflow}`,
  ],
  [failed, { provider_name: null, raw: 'No such\n  voice' }, 'No such voice'],
  [failed, { provider_name: 'Novita', raw: 'x'.repeat(400) }, `Novita: ${'x'.repeat(291)}…`],
  [failed, { provider_name: 'Azure', raw: '<html><h1>502</h1>' }, failed],
  ['Slow down.', { provider_name: 'Azure', raw: 'Something else' }, 'Slow down.'],
])('says what the maker said for "%s" beside %j', async (message, metadata, shown) => {
  const gateway = await openTestGateway()
  gateway.on(CHAT, { status: 400, body: { error: { code: 400, message, metadata } } })
  const answered = createOpenRouterChatCompletionStream(gateway.apiKey, question())
  // Compares the whole message, where `toThrow` would accept a part of it.
  await expect(answered).rejects.toHaveProperty('message', shown)
})
