/*
 * Runs the transcription against a test gateway, from raw samples to the text that comes back.
 * Samples become a WAV in base64, the gateway answers by a script or a handler set for the chat
 * path, and the tests compare the text, the trouble or the error thrown. One store is opened for
 * the whole file, while each test opens its own gateway.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import { breakOff, makeUpTalk } from '../../test/gateway/habits'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { speakTones } from '../../test/speech/tones'
import { slowLine } from '../../test/support/slowLine'
import { openTestStore } from '../store/testing/openTestStore'
import { transcribeAudioViaOpenRouter } from './transcribeAudio'

// Vitest lifts this call above the imports, so the factory has to import the helper itself and
// can't use one imported above.
vi.mock('undici', async () => (await import('../../test/support/slowLine')).hastyUndici())
beforeAll(() => void openTestStore())

const CHAT = 'POST /chat/completions'

/**
 * Takes the whole buffer beneath the samples, so an array that views just a part of a buffer would
 * bring along the rest.
 */
const recording = (samples: Int16Array) => ({
  model: 'demo/listener',
  audioBase64: Buffer.from(pcmChunksToWav([new Uint8Array(samples.buffer)])).toString('base64'),
  format: 'wav',
})
const sentence = recording(speakTones('yesterday', 'tested', 'refunds'))

test('writes down what is said, a long discussion to its end, and of a quiet room nothing', async () => {
  const gateway = await openTestGateway()
  const write = async (audio: typeof sentence) =>
    (await transcribeAudioViaOpenRouter(gateway.apiKey, audio)).text
  expect(await write(sentence)).toBe('yesterday tested refunds')
  gateway.scripts = [makeUpTalk('Migrate the database on Friday.')]
  // These samples run from 0 to 54 and hold no tones, and the text must be empty although the
  // script has a sentence ready.
  expect(await write(recording(Int16Array.from({ length: 16_000 }, (_, index) => (index % 7) * 9)))).toBe('')
  // These are 9,000 words. An answer that ends with "length" at 4,000 tokens is asked for again
  // with 16,000, and the text must come back without a note on a missing end.
  const discussion = 'and so on '.repeat(3000).trim()
  gateway.scripts = [() => discussion]
  expect(await write(sentence)).toBe(discussion)
})

test.each([
  { reason: 'content_filter', missing: 'held back by a content filter' },
  { reason: 'error', message: 'Overloaded.', missing: 'Overloaded.' },
  { reason: 'stop', message: 'Overloaded.', missing: 'Overloaded.' },
  { reason: 'length', missing: 'became too long' },
  { reason: 'end_turn' },
])('an answer that ends with "$reason" ($message) is no silence', async expected => {
  const { reason, message, missing } = expected
  const gateway = await openTestGateway()
  const write = () => transcribeAudioViaOpenRouter(gateway.apiKey, sentence)
  const recover = gateway.on(CHAT, breakOff(reason, 1, message))
  // For "end_turn" nothing is missing, so the pattern is "^yesterday$" and a note at the end would
  // fail it.
  const end = missing ? ` \\[The rest is missing: .*${missing}.*\\]` : ''
  const { text, trouble } = await write()
  expect(text).toMatch(new RegExp(`^yesterday${end}$`))
  expect(trouble?.message).toEqual(missing && expect.stringContaining(missing))
  recover()
  // Now no word arrives before the end. With no text to hang a note on, the trouble is thrown, and
  // "end_turn" alone counts as silence.
  gateway.on(CHAT, breakOff(reason, 0, message))
  if (missing) await expect(write()).rejects.toThrow(missing)
  else expect(await write()).toEqual({ text: '' })
})

test('a long recording has time to leave over a slow line, and is not sent again at once', async () => {
  const gateway = await openTestGateway()
  // 1,920,000 samples of two bytes make about 5.1 million characters of base64. The tones lie at
  // the start and zeros fill the rest.
  const discussion = new Int16Array(2 * 60 * 16_000)
  discussion.set(speakTones('done'))
  const write = () => transcribeAudioViaOpenRouter(gateway.apiKey, recording(discussion))
  gateway.on(CHAT, slowLine(800), 1)
  expect(await write()).toMatchObject({ text: 'done' })
  gateway.on(CHAT, slowLine(100), 1)
  await expect(write()).rejects.toThrow('no answer in time')
  // One request for each of the two calls: the one that ran out of time wasn't repeated.
  expect(gateway.requests).toHaveLength(2)
})
