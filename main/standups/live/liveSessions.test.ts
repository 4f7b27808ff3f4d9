/*
 * Checks live transcription from the outside: sound goes in as PCM frames, and the tests look at
 * the emitted deltas, the text that stop returns and the requests that reached the test services.
 * One helper opens a session and collects what it emits, the other pushes sound into it, at the
 * pace of speech or at once. Many tests poll for a partial or final text before they go on,
 * because the services answer in their own time. The store is opened once for all tests, while
 * each test opens its own services.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { beforeAll, expect, test, vi } from 'vitest'
import { breakOff, makeUpTalk } from '../../../test/gateway/habits'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { openTestSpeech } from '../../../test/speech/openTestSpeech'
import { speakTones } from '../../../test/speech/tones'
import type { TranscriptionSessionUsage } from '../../cloud/managedSpeech'
import { ServiceUnreachable } from '../../http/errors'
import { openTestStore } from '../../store/testing/openTestStore'
import type { BufferingSession, TranscriptionConfig } from './BufferingSession'
import { createTranscriptionSession } from './createTranscriptionSession'
import type { ManagedOptions } from './StreamingSession'

/**
 * Counted in samples, not bytes: 4096 samples at 16,000 a second last 256 ms, the pause that speak
 * makes after a frame.
 */
const FRAME = 4096

// The void keeps the result from Vitest, which would take a returned function for a teardown.
beforeAll(() => void openTestStore())

/** Sends sound as the page does, a frame every 256 ms, or `atOnce` if it had to wait in the page. */
async function speak(session: BufferingSession, sound: Int16Array, atOnce = false): Promise<void> {
  for (let start = 0; start < sound.length; start += FRAME) {
    // Slicing a typed array copies it, so the buffer holds this frame alone. A subarray would
    // share the buffer of the whole sound, and each push would send all of it. The last frame may
    // be shorter than the others.
    session.pushPcm(Buffer.from(sound.slice(start, start + FRAME).buffer))
    if (!atOnce) await wait(256)
  }
}

function listen(config: TranscriptionConfig, apiKey: string, managedOptions?: ManagedOptions) {
  const emit = vi.fn()
  const session = createTranscriptionSession({ config, apiKey, emit, managedOptions })
  // Texts of the deltas of one kind, in the order in which they were emitted. The empty array
  // makes flatMap drop deltas of other kinds. It reads the mock anew at each call, so it can be
  // polled.
  const told = (kind: string) => emit.mock.calls.flatMap(([delta]) => (delta.kind === kind ? delta.text : []))
  return { session, told }
}

const sentence = speakTones('yesterday', 'tested', 'refunds')
/**
 * Two frames, or 512 ms: a pause long enough for the test services to end a sentence.
 */
const silence = new Int16Array(FRAME * 2)
const live = ['deepgram', 'assemblyai'] as const

test('live services write down what is said while it is said, to the last word', async () => {
  const services = await openTestSpeech()
  // Each provider has a session of its own, so both can be spoken to at the same time. The sound
  // is sent in real time, and one after the other would take twice as long.
  const hold = async (provider: (typeof live)[number]) => {
    const { session, told } = listen({ provider }, services.apiKey)
    await speak(session, Int16Array.from([...sentence, ...silence]))
    // The sentence has to be final before the next word is spoken, so that only "done" is still
    // open when the session is stopped.
    await expect.poll(() => told('final')).toEqual(['yesterday tested refunds'])
    expect(told('partial')).toContain('yesterday tested')
    await speak(session, speakTones('done'))
    expect(await session.stop()).toBe('yesterday tested refunds done')
  }
  await Promise.all(live.map(hold))
  // The last words came when the session was ended. The recording wasn't sent a second time for them.
  expect(services.requests.map(({ method }) => method)).toEqual(['WS', 'WS'])
  expect(services.asked(/listen/)[0]?.query).toMatchObject({ language: 'multi', endpointing: '100' })
  // The connections may close a little after stop has returned, hence the poll.
  await expect.poll(() => services.listening).toBe(0)
})

test('a short turn whose beginning had to wait is transcribed once', async () => {
  const services = await openTestSpeech()
  const { session, told } = listen({ provider: 'deepgram' }, services.apiKey)
  // Without silence at the end nothing completes the sentence, so the words are still partial when
  // stop is called. The text must then hold both sentences once, neither cut short nor doubled by
  // an upload of the recording.
  await speak(session, Int16Array.from([...sentence, ...sentence]), true)
  await expect.poll(() => told('partial')).not.toEqual([])
  expect(await session.stop()).toBe('yesterday tested refunds yesterday tested refunds')
  expect(services.asked(/POST/)).toHaveLength(0)
})

test('a last sentence that comes unfinished is taken from the recording', async () => {
  const services = await openTestSpeech()
  services.leavesLastOpen = true
  const { session } = listen({ provider: 'assemblyai' }, services.apiKey)
  // This sentence is followed by a pause and can be completed live. Only "done" is left open, and
  // it must be added to the text without repeating what came before.
  await speak(session, Int16Array.from([...sentence, ...silence]))
  await speak(session, speakTones('done'))
  expect(await session.stop()).toBe('yesterday tested refunds done')
})

test('sound that had to wait leaves hardly faster than it was spoken', async () => {
  const services = await openTestSpeech()
  const { session, told } = listen({ provider: 'assemblyai' }, services.apiKey)
  // Everything is pushed in one go, so the pace at which it leaves is up to the session and not to
  // this test.
  await speak(session, Int16Array.from([...sentence, ...sentence, ...silence]), true)
  await expect.poll(() => told('final')).toHaveLength(1)
  // An error that comes up to 300 ms after the final text is still caught below.
  await wait(300)
  expect(await session.stop()).toBe('yesterday tested refunds yesterday tested refunds')
  expect(told('error')).toEqual([])
  expect(services.asked(/POST/)).toHaveLength(0)
})

// Fields that a case leaves out are undefined: the valid key is used, nothing is held or refused,
// and no error is expected.
test.each([
  { trouble: 'a key that is refused live', apiKey: 'old', text: '', error: /rejected the saved API key/ },
  { trouble: 'a broken connection', breaks: true, text: 'yesterday tested refunds done' },
  { trouble: 'sound that is still waiting at the end', isLate: true, text: 'yesterday tested refunds done' },
  {
    trouble: 'a broken connection and a refusal',
    breaks: true,
    refuses: true,
    text: 'yesterday tested refunds [The rest may be missing: Deepgram request failed with HTTP 400.]',
    error: /HTTP 400/,
  },
])(
  'after $trouble, the whole recording is transcribed',
  async ({ apiKey, breaks, isLate, refuses, text, error }) => {
    const services = await openTestSpeech()
    // Holds back the live connection until the end of the test, so the sound is still waiting in
    // the session when stop is called.
    const held = isLate && services.hold(/^WS/)
    if (refuses) services.on('POST /v1/listen', { status: 400, body: '' })
    const { session, told } = listen({ provider: 'deepgram' }, apiKey ?? services.apiKey)
    // Only the case with a broken connection is spoken in real time, since it needs a final text
    // before the connection goes. The other cases needn't wait for live words.
    await speak(session, Int16Array.from([...sentence, ...silence]), !breaks)
    if (breaks) {
      await expect.poll(() => told('final')).toHaveLength(1)
      // Hanging up after the first sentence is final means that "done" is spoken into a broken
      // connection. Only the recording can supply it.
      services.hangUp()
    }
    await speak(session, speakTones('done'))
    // If the upload is refused as well, the words that were heard live are kept and a note says
    // what went wrong. With the refused key there are no such words, and the text stays empty.
    expect(await session.stop()).toBe(text)
    expect(services.asked('POST /v1/listen')).toHaveLength(1)
    // Without an expected error the pattern matches only the empty string, so an unexpected error
    // fails the test.
    expect(told('error').join()).toMatch(error ?? /^$/)
    if (held) held.release()
  },
)

test('a session that the cloud pays for keeps to its limit, and reports how long it was', async () => {
  const services = await openTestSpeech()
  const onComplete = vi.fn(async (_: TranscriptionSessionUsage) => {})
  const batchFallback = vi.fn(async () => ({ text: 'in one piece' }))
  // All sessions of this test share these two mocks. That is why the calls to onComplete are
  // checked one session at a time, by the last call.
  const managed = { maxDurationMs: 1300, onComplete, batchFallback }
  const start = (provider: (typeof live)[number], authScheme: 'Bearer' | 'Query') =>
    listen({ provider }, services.apiKey, { ...managed, authScheme })

  const limited = start('deepgram', 'Bearer')
  await speak(limited.session, Int16Array.from([...sentence, ...silence, ...speakTones('done')]))
  const limit = 'The managed live-transcription duration limit was reached.'
  // Compared as sets, so it doesn't matter how often the limit is reported, only that nothing else
  // is.
  expect(new Set(limited.told('error'))).toEqual(new Set([limit]))
  expect(await limited.session.stop()).toBe(`yesterday tested refunds [The rest may be missing: ${limit}]`)
  expect(limited.session).toMatchObject({ trouble: limit, canTryAgain: false })
  // The duration goes beyond the limit of 1300 ms: sound that is pushed after the limit is counted
  // too.
  expect(onComplete).toHaveBeenLastCalledWith({
    providerRequestId: 'live-1',
    observedDurationMs: 2112,
    status: 'succeeded',
  })

  const left = start('assemblyai', 'Query')
  // Two frames of 256 ms make the 512 ms that are expected below. The length of the provider's
  // session depends on the clock, so any number will do for it.
  await speak(left.session, sentence.slice(0, FRAME * 2))
  // Abandoning a session reports its use just as stopping does.
  await left.session.abandon()
  expect(onComplete).toHaveBeenLastCalledWith({
    providerRequestId: 'session-1',
    observedDurationMs: 512,
    providerAudioDurationMs: 512,
    providerSessionDurationMs: expect.any(Number),
    status: 'succeeded',
  })
  expect(services.asked(/^WS \/v3/)[0]?.headers.authorization).toBeUndefined()

  // Whether words are missing goes by what was heard after the limit.
  const [leftOpen, late] = [start('deepgram', 'Bearer'), start('deepgram', 'Bearer')]
  // Both turns run past 1300 ms. The first has only silence after that, so nothing is missing. The
  // second begins with three silences, 3 × 512 = 1536 ms, so all its words come after the limit.
  await Promise.all([
    speak(leftOpen.session, Int16Array.from([...sentence, ...silence])),
    speak(late.session, Int16Array.from([...silence, ...silence, ...silence, ...sentence])),
  ])
  expect(await leftOpen.session.stop()).toBe('yesterday tested refunds')
  expect(leftOpen.session.trouble).toBeUndefined()
  // Must stand before the last stop, which is the one that does use the fallback.
  expect(batchFallback).not.toHaveBeenCalled()
  expect(await late.session.stop()).toBe('in one piece')
})

test('a turn that nobody ends is heard for an hour, and keeps what was said', async () => {
  const services = await openTestSpeech()
  const { session, told } = listen({ provider: 'deepgram' }, services.apiKey)
  await speak(session, Int16Array.from([...sentence, ...silence]))
  // An hour in a single push: a second is 16,000 samples of two bytes, or 32,000 bytes. The zeros
  // are silence, so no words are added.
  session.pushPcm(Buffer.alloc(3600 * 32_000))
  // The session hangs up by itself at the limit, before anybody stops it. What is spoken
  // afterwards must neither reach the text nor cause a second error.
  await expect.poll(() => services.listening).toBe(0)
  await speak(session, speakTones('done'), true)
  expect(told('error')).toEqual(['The transcript of this turn ends here: it is an hour long.'])
  expect(await session.stop()).toBe('yesterday tested refunds')
  expect(services.asked(/POST/)).toHaveLength(0)
})

test('the gateway gets the whole recording once a model is chosen', async () => {
  const gateway = await openTestGateway()
  const { session } = listen({ provider: 'openrouter', model: 'demo/listener' }, gateway.apiKey)
  await speak(session, sentence, true)
  expect(await session.stop()).toBe('yesterday tested refunds')

  // A missing model is no error as long as there is nothing to transcribe. The same session
  // complains at its next stop, once it has sound.
  const without = listen({ provider: 'openrouter' }, gateway.apiKey)
  expect(await without.session.stop()).toBe('')
  expect(without.told('error')).toEqual([])
  await speak(without.session, sentence, true)
  expect(await without.session.stop()).toBe('')
  expect(without.told('error')).toEqual(['Choose an OpenRouter audio model before transcribing.'])
})

test('a long discussion is heard whole, and says where something is missing', {
  timeout: 60_000,
}, async () => {
  const gateway = await openTestGateway()
  const { session } = listen({ provider: 'openrouter', model: 'demo/listener' }, gateway.apiKey)
  // Samples in a second, so the products below are positions in the recording.
  const seconds = 16_000
  const discussion = new Int16Array(605 * seconds)
  discussion.set(speakTones('yesterday'))
  // After five minutes, where a piece could end, somebody is in the middle of a word.
  discussion.set(speakTones('tested', 'refunds'), 299.8 * seconds)
  // The last word stands alone in the last seconds. It gets into a short piece of its own, which
  // can then be made to fail.
  discussion.set(speakTones('done'), 604 * seconds)
  await speak(session, discussion, true)
  // Tells the last piece from the long ones by its size. Five seconds are 160,000 bytes, or about
  // 213,000 characters in Base64, while five minutes come to almost 13 million.
  const isShort = ({ body }: { body: object }) => JSON.stringify(body).length < 1_000_000
  gateway.on(isShort, 400, 1)
  expect(await session.stop()).toMatch(/^yesterday tested refunds \[Some minutes are missing: .+\]$/)
  expect(session.trouble).toBeDefined()

  // Another stop sends only the piece that is missing.
  gateway.requests.length = 0
  // This time the answer is cut off by the content filter, after which the session offers no
  // further try.
  gateway.on(isShort, breakOff('content_filter', 0), 1)
  expect(await session.stop()).toMatch(/missing: .+filter/)
  expect([session.canTryAgain, gateway.requests.length]).toEqual([false, 1])
})

test('of silence nothing is made up, and nobody pays for it twice', async () => {
  // The gateway would answer any recording with invented talk, so an empty text shows that it
  // wasn't asked.
  const gateway = await openTestGateway({ scripts: [makeUpTalk('Migrate the database on Friday.')] })
  const whisper = Int16Array.from(sentence, sample => sample / 100)
  const services = await openTestSpeech()
  const hold = async (config: TranscriptionConfig, apiKey: string) => {
    const { session, told } = listen(config, apiKey)
    // Not quite zero: 15 lies below the 18 that isSilent still takes for silence, as a quiet room
    // would.
    await speak(session, new Int16Array(FRAME * 5).fill(15))
    expect(await session.stop()).toBe('')
    expect([told('error'), session.trouble]).toEqual([[], undefined])
  }
  await hold({ provider: 'openrouter', model: 'demo/listener' }, gateway.apiKey)
  await Promise.all(live.map(provider => hold({ provider }, services.apiKey)))
  expect(gateway.requests).toEqual([])
  // A quiet voice is no silence, so it is sent. A live service that has heard it isn't sent the recording as well.
  const quiet = listen({ provider: 'openrouter', model: 'demo/listener' }, gateway.apiKey)
  await speak(quiet.session, whisper, true)
  await quiet.session.stop()
  expect(gateway.requests).toHaveLength(1)
  const { session } = listen({ provider: 'deepgram' }, services.apiKey)
  await speak(session, whisper)
  await session.stop()
  expect(services.asked(/POST/)).toEqual([])
})

/**
 * The two kinds of failure that isWorthAnotherTry tells apart: one that may pass, and one that
 * will hardly change by itself.
 */
const AWAY = new ServiceUnreachable('The cloud is away.')
const REFUSED = new Error('The recording is refused.')

test.each([
  { after: 'a network that is away for long', failures: [AWAY, AWAY, AWAY], text: 'in one piece' },
  { after: 'one refusal', failures: [AWAY, REFUSED], text: 'in one piece' },
  {
    after: 'the same refusal twice',
    failures: [REFUSED, REFUSED],
    text: 'yesterday tested refunds [The rest may be missing: The recording is refused.]',
  },
])('what a broken connection has cost is "$text" after $after', async ({ failures, text }) => {
  const services = await openTestSpeech()
  const onComplete = vi.fn(async () => {})
  const batchFallback = vi.fn(async () => ({ text: 'in one piece' }))
  // The failures are used up in order, one for each call. After them the mock gives its usual
  // answer, so a third try after two refusals would succeed if it were made.
  for (const failure of failures) batchFallback.mockRejectedValueOnce(failure)
  const managed = { authScheme: 'Bearer', maxDurationMs: 60_000, onComplete, batchFallback } as const
  const { session, told } = listen({ provider: 'deepgram' }, services.apiKey, managed)
  await speak(session, sentence)
  // All three words must have been heard before the connection breaks, because the last case
  // expects them in its text.
  await expect.poll(() => told('partial')).toContain('yesterday tested refunds')
  services.hangUp()
  let written: string
  // Stops again for as long as the session offers another try. Three times AWAY still leads to the
  // answer, while a second REFUSED in a row ends the loop.
  do written = await session.stop()
  while (session.canTryAgain)
  expect(written).toBe(text)
  expect(told('error')).toEqual(failures.map(({ message }) => message))
  // However often the session is stopped, its use is reported once.
  expect(onComplete).toHaveBeenCalledOnce()
})
