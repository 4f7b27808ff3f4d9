/*
 * Tests the speech trials in a real browser against a fake bridge on window. Before each test a
 * fresh bridge with plain answers is installed, and a test adds or replaces the functions it needs
 * before it draws. The tests then act through roles and labels as a person would. They cover which
 * services are offered, how refusals are worded and that a failed live session releases its
 * capture.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { QuartzMillBridge } from '../../../shared/contract'
import { draw } from '../../foundation/testing/draw'
import { connectionOf } from '../../model/testing/connections'
import { formatBytes } from './formatBytes'
import { SpeechTrials } from './SpeechTrials'

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Window holds this same object, so a function that a test assigns here is what the components
 * call.
 */
let bridge: Partial<QuartzMillBridge>

beforeEach(() => {
  bridge = {
    getMediaPermissions: async () => ({ screen: 'denied', microphone: 'granted' }),
    getTranscriptRecordingsStats: async () => ({ count: 1, bytes: 1024 }),
    listTranscriptionModels: async () => [{ id: 'nova-3', name: 'Nova 3' }],
    listElevenLabsVoices: async () => [],
  }
  // Without configurable, defining the property again before the second test would throw.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: bridge })
})

// The last row shows that GB is the largest unit: 5 × 1024 GB stays "5120.0 GB".
test.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1024 ** 2, '1.0 MB'],
  [5 * 1024 ** 4, '5120.0 GB'],
])('%d bytes', (bytes, text) => expect(formatBytes(bytes)).toBe(text))

test('only what can be used can be tried', async () => {
  const managed = {
    workspace: { localId: 'home', name: 'Home' },
    capabilities: [{ providerId: 'assemblyai' as const, available: true, quotas: [] }],
  }
  // Deepgram's connection is in error and so isn't offered, while AssemblyAI comes through the
  // managed capabilities. ElevenLabs has neither, so its panel must be absent.
  draw(<SpeechTrials connections={[{ ...connectionOf('deepgram'), status: 'error' }]} managed={managed} />)
  await expect.element(page.getByRole('combobox', { name: 'Provider' })).toHaveTextContent('AssemblyAI')
  await expect.element(button('Open System Settings')).toBeVisible()
  await expect.element(page.getByText('1 saved recording · 1.0 KB')).toBeVisible()
  // query doesn't wait, so this check comes after the awaited ones, when the page is known to be
  // drawn.
  expect(page.getByText('Text to speech').query()).toBeNull()
})

test("recordings that can't be deleted say so", async () => {
  bridge.clearTranscriptRecordings = () => Promise.reject(new Error('The disk is read-only.'))
  draw(<SpeechTrials connections={[connectionOf('deepgram')]} />)
  await button('Clear recordings').click()
  await button('Delete recordings').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is read-only.')
})

test('a service that is refused is told in its own words, and a typed voice speaks', async () => {
  // The bridge has no such function yet, so this passes undefined and gives the mock its type. The
  // rejection is its whole behaviour.
  const speak = vi.fn(bridge.generateElevenLabsSpeech).mockRejectedValue(new Error('The quota is used up.'))
  bridge.generateElevenLabsSpeech = speak
  draw(<SpeechTrials connections={[connectionOf('elevenlabs')]} />)
  await button('Generate speech').click()
  const alert = page.getByRole('alert')
  await expect.element(alert).toHaveTextContent('Enter text and choose a voice before generating speech.')
  // The spaces check the trimming: the bridge must receive "rachel".
  await page.getByLabelText('Voice ID').fill(' rachel ')
  await page.getByLabelText('Text').fill('Good morning')
  await button('Generate speech').click()
  await expect.element(alert).toHaveTextContent('The quota is used up.')
  expect(speak).toHaveBeenCalledWith({ text: 'Good morning', voiceId: 'rachel', modelId: 'eleven_v3' })
})

test('a live test that the service ends says why, and listens no longer', async () => {
  const context = new AudioContext()
  // Gives a stream with a real audio track without capturing anything, so its end can be observed
  // below.
  const { stream } = context.createMediaStreamDestination()
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(stream)
  // This is how a browser reports that there is no microphone. The session must start with the
  // system sound alone.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotFoundError'))
  let tell: Parameters<QuartzMillBridge['onTranscriptionDelta']>[0] = () => {}
  Object.assign(bridge, {
    startTranscription: async () => 'session',
    sendTranscriptionChunk: async () => {},
    stopTranscription: async () => ({ text: '' }),
    onTranscriptionDelta(listener) {
      tell = listener
      return () => {}
    },
  } satisfies Partial<QuartzMillBridge>)
  draw(<SpeechTrials connections={[connectionOf('deepgram')]} />)
  await button('Start live').click()
  await expect.element(page.getByText('Listening…')).toBeVisible()
  await expect.element(button('Stop live')).toBeVisible()
  // The error is sent again at each poll, so the test doesn't depend on the moment the session
  // begins to listen.
  await expect
    .poll(() => {
      tell({ sessionId: 'session', kind: 'error', text: 'The plan has no minutes left.' })
      return page.getByRole('alert').query()?.textContent
    })
    .toBe('The plan has no minutes left.')
  await expect.element(button('Start live')).toBeVisible()
  // The button alone wouldn't prove that recording stopped. The ended track does.
  await expect.poll(() => stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended'])
})
