/*
 * Runs the speech and transcription requests of the app against a test service and a newly opened
 * store. Tests connect a key first where they need one, then tell the service to fail, stall or
 * hang up through services.on and its relatives, and compare what the caller sees. They cover
 * voices, recordings, the mark for a lost key, repeats, error sentences and live sessions. Pauses
 * are mocked, so repeats and polling cost no time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { connectionRequests } from '../../shared/connections/connections'
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import { speechRequests } from '../../shared/standups/speech'
import { transcriptionRequests } from '../../shared/standups/transcription'
import { openTestSpeech } from '../../test/speech/openTestSpeech'
import { speakTones } from '../../test/speech/tones'
import { ask, testWindow } from '../shell/testing'
import { openTestStore } from '../store/testing/openTestStore'

// Stands in for the platform's encryption with a readable prefix, which is cut off again on the
// way back.
vi.mock('../../platform/textProtection', () => ({
  canProtectText: () => true,
  protectText: (text: string) => Buffer.from(`protected ${text}`),
  unprotectText: (bytes: Buffer) => bytes.toString().slice('protected '.length),
}))
// Without this, the case whose transcript stays "processing" would wait out 60 polls of 2 seconds.
vi.mock('../http/sleep', () => ({ sleep: async () => {} }))

const {
  assemblyaiConnect,
  deepgramConnect,
  elevenlabsConnect,
  elevenlabsListVoices,
  elevenlabsSyncVoices,
  elevenlabsTextToSpeech,
} = speechRequests
const {
  transcriptionChunk,
  transcriptionListModels,
  transcriptionStart,
  transcriptionStop,
  transcriptionTranscribeClip,
} = transcriptionRequests

const wav = Buffer.from(pcmChunksToWav([Buffer.from(speakTones('tested', 'refunds').buffer)]))
const clip = { audioBase64: wav.toString('base64'), mimeType: 'audio/wav', durationMs: 800 }

// "void" discards the return value, since vitest would call a returned function as a clean-up
// after the test.
beforeEach(() => void openTestStore())

test('with a key of your own, voices are listed, kept and heard', async () => {
  const services = await openTestSpeech()
  const { apiKey } = services
  // The slash and the space in the id show whether it is encoded in the path of the speech
  // request.
  const speech = { text: 'Good morning, Ada.', voiceId: 'voice/odd one' }
  // Without a connection, listing answers with an empty list, while syncing and speaking fail.
  expect(await ask(elevenlabsListVoices)).toEqual([])
  await expect(ask(elevenlabsSyncVoices)).rejects.toThrow('Connect ElevenLabs before listing voices.')
  await expect(ask(elevenlabsTextToSpeech, speech)).rejects.toThrow(
    'Connect ElevenLabs before generating speech.',
  )

  const connection = await ask(elevenlabsConnect, { apiKey })
  expect(connection).toMatchObject({ displayName: 'ElevenLabs - creator', atlassianSiteId: 'user-1' })
  // 120 voices are more than the 100 asked for in one page. The last has an empty name and is
  // skipped, which leaves 119. The padded numbers make the order by name equal to the order by
  // index.
  services.voices = Array.from({ length: 120 }, (_, index) => ({
    voice_id: index ? `voice-${index}` : speech.voiceId,
    name: index === 119 ? '' : `Voice ${String(index).padStart(3, '0')}`,
    category: 'premade',
    preview_url: null,
  }))
  const { voices, count, syncedAt } = await ask(elevenlabsSyncVoices)
  // The voice with the odd id is "Voice 000" and so comes first. The time of the sync is the one
  // noted on the last voice.
  expect([count, voices[0]?.id, syncedAt]).toEqual([119, speech.voiceId, voices[118]?.syncedAt])
  services.on('GET /v2/voices', 500)
  await expect(ask(elevenlabsSyncVoices)).rejects.toThrow('ElevenLabs request failed with HTTP 500.')
  // The sync that failed must leave the voices kept earlier as they were.
  expect(await ask(elevenlabsListVoices)).toEqual(voices)

  const { audioBase64, ...rest } = await ask(elevenlabsTextToSpeech, speech)
  expect(rest).toEqual({ mimeType: 'audio/mpeg', outputFormat: 'mp3_44100_128' })
  expect(Buffer.from(audioBase64, 'base64').subarray(0, 2)).toEqual(Buffer.from([0xff, 0xfb]))
})

const detail = (status: string, message: string) => ({ detail: { status, message } })

// The first three cases count as a refused key: by the status in the detail, by a 403 without an
// explanation, and by the error type although the HTTP status is 400. A 401 that explains a
// used-up quota is no refusal and shows its own text. The others go from a plain string, through a
// trimmed plain-text body, down to the bare status.
test.each([
  {
    status: 401,
    body: detail('invalid_api_key', 'Invalid'),
    error: 'ElevenLabs rejected the saved API key.',
  },
  { status: 403, body: '', error: 'ElevenLabs rejected the saved API key. Reconnect and try again.' },
  {
    status: 400,
    body: { detail: { type: 'authentication_error', message: 'Invalid' } },
    error: 'ElevenLabs rejected the saved API key.',
  },
  { status: 401, body: detail('quota_exceeded', 'No credits left.'), error: 'No credits left.' },
  { status: 422, body: { detail: 'Too long.' }, error: 'Too long.' },
  { status: 500, body: ' Overloaded \n', error: 'Overloaded' },
  { status: 500, body: '', error: 'ElevenLabs request failed with HTTP 500.' },
])('a voice that fails with $status says "$error"', async ({ status, body, error }) => {
  const services = await openTestSpeech()
  await ask(elevenlabsConnect, { apiKey: services.apiKey })
  services.on(/text-to-speech/, { status, body })
  const speaking = ask(elevenlabsTextToSpeech, { text: 'Hello', voiceId: 'voice-alba' })
  // toThrow looks for a part of the message, so the leading "Error: " makes sure that the sentence
  // starts there and has nothing put before it.
  await expect(speaking).rejects.toThrow(`Error: ${error}`)
})

test('recordings are transcribed by the service that was chosen', async () => {
  const services = await openTestSpeech()
  const { apiKey } = services
  await expect(ask(transcriptionTranscribeClip, { provider: 'deepgram', ...clip })).rejects.toThrow(
    'Connect Deepgram before transcribing.',
  )
  expect(await ask(deepgramConnect, { apiKey })).toMatchObject({ displayName: 'Deepgram — Acme' })
  expect(await ask(assemblyaiConnect, { apiKey })).toMatchObject({ displayName: 'AssemblyAI' })
  for (const provider of ['deepgram', 'assemblyai'] as const) {
    // The first model offered is used, so the list and the transcription are tested together.
    const [model] = await ask(transcriptionListModels, { provider })
    const { text } = await ask(transcriptionTranscribeClip, { provider, model: model?.id, ...clip })
    expect(text).toBe('tested refunds')
  }
  // "nano" is an earlier name that is replaced by "universal-2". Both entries of the list are then
  // equal, and one is left.
  await ask(transcriptionTranscribeClip, { provider: 'assemblyai', model: 'nano', ...clip })
  // The last request is the one with "nano". Had none been sent, the empty body would make
  // JSON.parse fail, and the test with it.
  const [{ body } = { body: '' }] = services.asked('POST /v2/transcript').slice(-1)
  expect(JSON.parse(String(body))).toMatchObject({ speech_models: ['universal-2'] })
  expect(services.asked('POST /v1/listen')[0]?.query).toMatchObject({ model: 'nova-3', language: 'multi' })
  // A reply without channels counts as a recording in which nothing was said.
  services.on('POST /v1/listen', { body: { results: {} } })
  expect(await ask(transcriptionTranscribeClip, { provider: 'deepgram', ...clip })).toEqual({ text: '' })
})

test('a refused key is told until it works again, one that is only tried or has no credits left is not', async () => {
  const services = await openTestSpeech()
  await ask(elevenlabsConnect, { apiKey: services.apiKey })
  const isLost = async () =>
    (await ask(connectionRequests.connectionsList)).some(({ accessLost }) => accessLost)
  // From here the service answers a wrong key with 400, so the refusal must be recognised by the
  // body. The mistyped key differs from the stored one, so the connection isn't marked.
  services.wrongKeyStatus = 400
  await expect(ask(elevenlabsConnect, { apiKey: 'mistyped' })).rejects.toThrow('rejected the API key')
  // A used-up quota is neither a success nor a refusal, so nothing is noted about the key,
  // although the status is 401.
  services.on('GET /v2/voices', { status: 401, body: detail('quota_exceeded', 'No credits left.') }, 1)
  await expect(ask(elevenlabsSyncVoices)).rejects.toThrow('No credits left.')
  expect(await isLost()).toBe(false)
  // The same status counts as a refusal when no explanation comes with it, and the stored key is
  // marked.
  services.on('GET /v2/voices', 401, 1)
  await expect(ask(elevenlabsSyncVoices)).rejects.toThrow('rejected the API key')
  expect(await isLost()).toBe(true)
  // The 401 was set for one request. This sync succeeds with the stored key and takes the mark
  // away.
  await ask(elevenlabsSyncVoices)
  expect(await isLost()).toBe(false)
  // Changes the key that the service accepts, so the stored one is now refused.
  services.apiKey = 'another by now'
  await expect(ask(elevenlabsSyncVoices)).rejects.toThrow('rejected the API key')
  expect(await isLost()).toBe(true)
})

/**
 * The code is not the one for a wrong key and there is an explanation, so this is a missing right
 * and no refusal.
 */
const forbidden = { status: 403, body: { err_code: 'INSUFFICIENT_PERMISSIONS', err_msg: 'Not permitted.' } }

test('a Deepgram key that may do nothing but transcribe is good enough', async () => {
  const services = await openTestSpeech()
  const { apiKey } = services
  services.on('GET /v1/projects', forbidden)
  // The projects are closed to the key, but the silent clip gets through. The label has no project
  // name, since none could be read.
  expect(await ask(deepgramConnect, { apiKey })).toMatchObject({ displayName: 'Deepgram' })
  // Now the silent clip fails as well, so connecting reports why the projects could not be read. A
  // transcription shows the same explanation and not the sentence about a rejected key.
  services.on('POST /v1/listen', forbidden)
  await expect(ask(deepgramConnect, { apiKey })).rejects.toThrow('Not permitted.')
  await expect(ask(transcriptionTranscribeClip, { provider: 'deepgram', ...clip })).rejects.toThrow(
    'Error: Not permitted.',
  )
})

test('a service that stumbles costs no recording, and a key is tested once', async () => {
  const services = await openTestSpeech()
  const { apiKey } = services
  // One failure is enough to fail the key test, since it isn't repeated. The next attempt finds
  // the service well again.
  services.on('GET /v1/projects', 503, 1)
  await expect(ask(deepgramConnect, { apiKey })).rejects.toThrow('HTTP 503')
  await ask(deepgramConnect, { apiKey })
  await ask(assemblyaiConnect, { apiKey })
  // Each step meets three troubles in a row and has four attempts, three of them followed by a
  // pause, so the last one succeeds. For AssemblyAI this covers the upload, the creation and the
  // polling.
  for (const line of ['POST /v1/listen', 'POST /v2/upload', 'POST /v2/transcript', /GET .v2.transcript.t/]) {
    services.on(line, 503, 1)
    services.on(line, 'break', 1)
    services.on(line, 429, 1)
  }
  for (const provider of ['deepgram', 'assemblyai'])
    expect(await ask(transcriptionTranscribeClip, { provider, ...clip })).toEqual({ text: 'tested refunds' })
  // Emptied so that the count below covers the failing transcription alone.
  services.requests.length = 0
  services.on('POST /v1/listen', 503)
  await expect(ask(transcriptionTranscribeClip, { provider: 'deepgram', ...clip })).rejects.toThrow(
    'HTTP 503',
  )
  // The first attempt and three repeats, after which the 503 is reported.
  expect(services.requests).toHaveLength(4)
})

test('AssemblyAI finds out what people speak, if anybody does', async () => {
  const services = await openTestSpeech()
  await ask(assemblyaiConnect, { apiKey: services.apiKey })
  // Swaps the audio and keeps the type and the duration of the shared clip.
  const transcribe = (audio: Buffer) =>
    ask(transcriptionTranscribeClip, {
      provider: 'assemblyai',
      ...clip,
      audioBase64: audio.toString('base64'),
    })
  // The language is set on the service and not named in the request, which relies on detection.
  for (const language of ['de', 'fi'] as const) {
    services.language = language
    expect(await transcribe(wav)).toEqual({ text: 'tested refunds' })
  }
  // Zeros make a silent recording. The answer must be an empty text and not an error.
  expect(await transcribe(Buffer.from(pcmChunksToWav([new Uint8Array(16_000)])))).toEqual({ text: '' })
})

// The empty err_msg must give way to message. The web page comes with a successful status and
// fails when it is read as JSON. The blank body gets its own wording. The last two cases are
// successful replies whose status field says that the work failed, or that it is still going on
// when the polls run out.
test.each([
  {
    provider: 'deepgram',
    on: 'POST /v1/listen',
    reply: { status: 400, body: { err_msg: '', message: 'Odd sound.' } },
    error: 'Odd sound.',
  },
  {
    provider: 'deepgram',
    on: 'POST /v1/listen',
    reply: { body: '<html>Sign in to the hotel' },
    error: 'Deepgram answered with a web page instead of data.',
  },
  {
    provider: 'assemblyai',
    on: 'POST /v2/transcript',
    reply: { status: 400, body: '' },
    error: 'AssemblyAI transcript request failed with HTTP 400: empty response body',
  },
  {
    provider: 'assemblyai',
    on: /GET .v2.transcript.transcript/,
    reply: { body: { status: 'error', error: 'No speech.' } },
    error: 'No speech.',
  },
  {
    provider: 'assemblyai',
    on: /GET .v2.transcript.transcript/,
    reply: { body: { status: 'processing' } },
    error: 'AssemblyAI transcription timed out.',
  },
] as const)('$provider that fails says "$error"', async ({ provider, on, reply, error }) => {
  const services = await openTestSpeech()
  await ask(provider === 'deepgram' ? deepgramConnect : assemblyaiConnect, { apiKey: services.apiKey })
  // Set after connecting, so that the key test is not affected.
  services.on(on, reply)
  const transcribing = ask(transcriptionTranscribeClip, { provider, ...clip })
  await expect(transcribing).rejects.toThrow(`Error: ${error}`)
})

// Unlike the other tests here, this one doesn't call openTestSpeech, so the requests meet the
// app's default setting.
test('unless a switch says otherwise, speech services come through the cloud', async () => {
  const refusal = 'QuartzMill-managed deepgram is not enabled in this desktop rollout.'
  await expect(ask(elevenlabsConnect, { apiKey: '' })).rejects.toThrow('provided through QuartzMill Cloud')
  await expect(ask(elevenlabsListVoices)).rejects.toThrow('QuartzMill-managed elevenlabs')
  await expect(ask(transcriptionTranscribeClip, { provider: 'deepgram', ...clip })).rejects.toThrow(refusal)
  await expect(ask(transcriptionStart, { provider: 'deepgram' })).rejects.toThrow(refusal)
  // Takes the duration out of the clip, which is what the AssemblyAI request is then rejected for.
  const { durationMs, ...unmeasured } = clip
  await expect(ask(transcriptionTranscribeClip, { provider: 'assemblyai', ...unmeasured })).rejects.toThrow(
    'QuartzMill Cloud requires the audio duration before AssemblyAI transcription.',
  )
})

test('a live session tells the page that began it what it hears, and ends with it', async () => {
  const services = await openTestSpeech()
  await ask(deepgramConnect, { apiKey: services.apiKey })
  let leave = () => {}
  // Keeps the listener, so that the test can decide when the page is left. The returned function,
  // which would end the subscription, does nothing here.
  const onPageLeft = (listener: () => void) => {
    leave = listener
    return () => {}
  }
  const window = Object.assign(testWindow(), { onPageLeft })
  const sessionId = await ask(transcriptionStart, { provider: 'deepgram' }, window)
  const audioBase64 = Buffer.from(speakTones('tested').buffer).toString('base64')
  await ask(transcriptionChunk, { sessionId, audioBase64 })
  const heard = { channel: 'transcription:delta', payload: { sessionId, kind: 'partial', text: 'tested' } }
  // Polled, because the text arrives through the live connection some time after the chunk was
  // accepted.
  await expect.poll(() => window.told).toEqual([heard])
  leave()
  // Leaving the page must close the connection without a stop request.
  await expect.poll(() => services.listening).toBe(0)
  // Stopping a session that has already ended gives an empty text instead of an error.
  expect(await ask(transcriptionStop, { sessionId })).toEqual({ text: '' })
})

test('one connection listens at a time, and a recording holds up nobody', async () => {
  const services = await openTestSpeech()
  await ask(deepgramConnect, { apiKey: services.apiKey })
  const beside: number[] = []
  // Notes, at the moment a live connection is opened, how many others are listening, and then lets
  // the service answer as usual.
  services.on(/^WS/, (_, answer) => {
    beside.push(services.listening)
    return answer()
  })
  const window = testWindow()
  const start = () => ask(transcriptionStart, { provider: 'deepgram' }, window)
  const say = (sessionId: string, word: 'tested' | 'done') =>
    ask(transcriptionChunk, {
      sessionId,
      audioBase64: Buffer.from(speakTones(word).buffer).toString('base64'),
    })
  const stop = (sessionId: string) => ask(transcriptionStop, { sessionId, keepsIncomplete: true })

  const first = await start()
  await say(first, 'tested')
  await expect.poll(() => window.told).toHaveLength(1)
  // Cuts the first session's connection, so its text has to come from the recording when it is
  // stopped.
  services.hangUp()
  // Keeps that transcription unanswered until release is called.
  const recording = services.hold('POST /v1/listen')
  // Not awaited on purpose: the second session must start and hear its word while the first is
  // still waiting for its text.
  const stopping = stop(first)
  const second = await start()
  await say(second, 'done')
  await expect.poll(() => window.told).toMatchObject([{}, { payload: { text: 'done' } }])
  // A third session starts while the second is being stopped, which is where two connections could
  // overlap.
  const [rest] = await Promise.all([stop(second), start()])
  expect(rest).toMatchObject({ text: 'done' })
  recording.release()
  expect(await stopping).toMatchObject({ text: 'tested' })
  // Three connections were opened, and none found another one listening.
  await expect.poll(() => beside).toEqual([0, 0, 0])
})

test('what could not be transcribed is tried again when the session is stopped once more', async () => {
  const services = await openTestSpeech()
  await ask(deepgramConnect, { apiKey: services.apiKey })
  const sessionId = await ask(transcriptionStart, { provider: 'deepgram' })
  services.hangUp()
  await ask(transcriptionChunk, {
    sessionId,
    audioBase64: Buffer.from(speakTones('done').buffer).toString('base64'),
  })
  services.hangUp()
  // Four failures use up the first attempt and its three repeats, so the first stop fails and the
  // second gets through.
  services.on('POST /v1/listen', 503, 4)
  const stop = () => ask(transcriptionStop, { sessionId, keepsIncomplete: true })
  // Keeps new live connections from opening, so the text can come from the recording alone.
  services.on(/^WS/, 503)
  // The awaits in the array run one after another. The first stop keeps the audio and offers
  // another try, the second brings the text, and the third finds nothing left to transcribe.
  expect([await stop(), await stop(), await stop()]).toEqual([
    { text: '', trouble: 'Deepgram request failed with HTTP 503.', canTryAgain: true },
    { text: 'done', canTryAgain: false },
    { text: '' },
  ])
})
