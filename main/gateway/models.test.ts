/*
 * Runs the model list, the key check, embeddings and the address setting against a test gateway
 * that the tests open for themselves. `gateway.on` replaces the answer of one endpoint, and
 * `gateway.models` changes what is listed. What `models.ts` learns is kept at module level and
 * carries over from test to test, so the test that counts requests loads that module anew.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { suggestModel } from '../../shared/assistant/openrouter'
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import { errorBody } from '../../test/gateway/gatewayRefusal'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { speakTones } from '../../test/speech/tones'
import { openTestStore } from '../store/testing/openTestStore'
import { createOpenRouterChatCompletion } from './chat'
import { testOpenRouterConnection } from './connectOpenRouter'
import { createOpenRouterEmbeddings } from './embeddings'
import { openRouterBaseUrl } from './gatewayAddress'
import { getCachedModelContextLength, listOpenRouterAudioModels, listOpenRouterModels } from './models'
import { transcribeAudioViaOpenRouter } from './transcribeAudio'

// `void` keeps the hook from returning a value, since Vitest would call a returned function as its
// teardown.
beforeAll(() => void openTestStore())

test('lists what answers with text, and what understands speech', async () => {
  const gateway = await openTestGateway()
  gateway.on('GET /models', {
    body: {
      data: [
        { id: 'unnamed' },
        { id: 'b', name: 'Bee', context_length: 8000, supported_parameters: ['max_tokens'] },
        {
          id: 'a',
          name: 'Ant',
          supported_parameters: ['tools'],
          architecture: { input_modalities: ['audio'] },
        },
        { id: 'painter', context_length: 500, architecture: { output_modalities: ['image'] } },
        { name: 'Nobody', context_length: 1 },
      ],
    },
  })
  // A model that names no output counts as one that writes text, and one that names no parameters
  // as one that takes tools, which is why "unnamed" passes both. The painter gives only images,
  // and "Nobody" has no id.
  expect(await listOpenRouterModels(gateway.apiKey)).toEqual([
    { id: 'a', displayName: 'Ant', supportsTools: true },
    { id: 'b', displayName: 'Bee', supportsTools: false },
    { id: 'unnamed', displayName: 'unnamed', supportsTools: true },
  ])
  // Here silence counts as no: only "a" names audio among its inputs.
  expect(await listOpenRouterAudioModels(gateway.apiKey)).toEqual([{ id: 'a', name: 'Ant' }])
  // The painter's length is known though no list shows it, because lengths are noted before the
  // lists are filtered. "a" gave none.
  expect(['b', 'painter', 'a'].map(getCachedModelContextLength)).toEqual([8000, 500, undefined])
})

test('each model that is offered answers, and each that understands speech writes it down', async () => {
  const { apiKey } = await openTestGateway()
  const messages = [{ role: 'user' as const, content: 'Hello' }]
  for (const { id: model } of await listOpenRouterModels(apiKey))
    expect((await createOpenRouterChatCompletion(apiKey, { model, messages })).message.content).toBeTruthy()
  const audioBase64 = Buffer.from(pcmChunksToWav([new Uint8Array(speakTones('done').buffer)])).toString(
    'base64',
  )
  for (const { id: model } of await listOpenRouterAudioModels(apiKey)) {
    const written = await transcribeAudioViaOpenRouter(apiKey, { model, audioBase64, format: 'wav' })
    expect(written.text).toBe('done')
  }
})

test('a workspace begins with a well-known model, and with one that can look things up in any case', async () => {
  const gateway = await openTestGateway()
  const first = async () => suggestModel(await listOpenRouterModels(gateway.apiKey))?.id
  // The new name sorts first, so a suggestion that merely took the top of the list would fail
  // here.
  gateway.models.find(({ id }) => id === 'demo/plain')!.name = 'Aardvark'
  expect(await first()).toBe('~demo/steady-latest')
  // With the `~` ids gone, the suggestion has to fall back to a plain id, still not to "Aardvark".
  gateway.models = gateway.models.filter(({ id }) => !id.startsWith('~'))
  expect(await first()).toBe('demo/steady')
})

test('learns what the models can do, but keeps nobody waiting who has stopped', async () => {
  // Earlier tests have already listed models, and `learnAboutModels` would return at once. A fresh
  // module has read nothing yet.
  vi.resetModules()
  const { isKnownWithoutTools, learnAboutModels } = await import('./models')
  const gateway = await openTestGateway()
  const failing = gateway.on('GET /models', { status: 502 })
  // A failed read is swallowed and not remembered as done, so the next call asks again.
  await learnAboutModels(gateway.apiKey)
  failing()
  const slow = gateway.hold('GET /models')
  const stop = new AbortController()
  const stopped = learnAboutModels(gateway.apiKey, stop.signal)
  // The stop has to come while the request is under way, not before it was sent.
  await slow.arrived
  stop.abort()
  // This settles while the gateway still holds its answer: the signal ends only the waiting, not
  // the shared read.
  await stopped
  expect(isKnownWithoutTools('demo/plain')).toBe(false)
  slow.release()
  // Joins the read that is still under way instead of starting another.
  await learnAboutModels(gateway.apiKey)
  expect(isKnownWithoutTools('demo/plain')).toBe(true)
  await learnAboutModels(gateway.apiKey)
  // One request failed and one was held; the last two calls added none.
  expect(gateway.asked('GET /models')).toHaveLength(2)
})

test('connects with a good key alone, though anybody may list the models', async () => {
  const gateway = await openTestGateway()
  const connect = (apiKey = gateway.apiKey) => testOpenRouterConnection({ apiKey })
  expect(await connect()).toEqual({ accountLabel: 'OpenRouter' })
  await expect(connect('sk-or-wrong')).rejects.toThrow('OpenRouter rejected the API key.')
  // A 403 means a bad key only on `/key`. On `/models`, below, it passes on the gateway's own
  // sentence.
  gateway.on('GET /key', { status: 403 }, 1)
  await expect(connect()).rejects.toThrow('OpenRouter rejected the API key.')
  gateway.on('GET /models', { status: 403, body: errorBody(403, 'Not in your region.') }, 1)
  await expect(connect()).rejects.toThrow('Not in your region.')
  // A web page is no JSON and holds no message, so the status has to speak for itself.
  gateway.on('GET /models', { status: 502, body: '<html>' }, 1)
  await expect(connect()).rejects.toThrow('OpenRouter request failed with HTTP 502.')
  gateway.models = []
  await expect(connect()).rejects.toThrow('OpenRouter returned no models for this key.')
})

test('gives each text its own vector, in whatever order they arrive', async () => {
  const { apiKey, on } = await openTestGateway()
  const embed = (...input: string[]) => createOpenRouterEmbeddings(apiKey, { model: 'small', input })
  const [login, invoice] = await embed('Login fails', 'Print the invoice')
  // Each text asked for alone must give the vector it got in the pair, which shows that the two
  // were not swapped.
  expect(await embed('Print the invoice')).toEqual([invoice])
  expect(await embed('Login fails')).toEqual([login])
  // No entry at all, an entry without a vector, and two vectors for one text.
  for (const data of [[], [{ index: 0 }], [{ embedding: [1] }, { embedding: [1] }]]) {
    on('POST /embeddings', { body: { data } }, 1)
    await expect(embed('Login fails')).rejects.toThrow(
      'OpenRouter returned an unexpected embeddings payload.',
    )
  }
})

// Where no address is given, the setting must be refused. Plain HTTP passes for localhost but not
// for another host, and a slash at the end is dropped.
test.each([
  [undefined, 'https://openrouter.ai/api/v1'],
  ['http://localhost:4030/api/v1/', 'http://localhost:4030/api/v1'],
  ['https://llm.example/v1', 'https://llm.example/v1'],
  ['http://llm.example/v1', undefined],
  ['file:///etc', undefined],
  ['llm.example', undefined],
])('the setting %s leads to %s', (setting, address) => {
  if (address) expect(openRouterBaseUrl(setting)).toBe(address)
  else expect(() => openRouterBaseUrl(setting)).toThrow('QUARTZMILL_GATEWAY_URL must be an HTTPS address.')
})
