import { expect, test, vi } from 'vitest'
import type { TranscriptionDeltaEvent } from '../../../shared/standups/transcription'
import type { TranscriptSegmentSaveInput } from '../../../shared/standups/transcripts'
import { draw } from '../../foundation/testing/draw'
import { settled } from '../../foundation/testing/heldAnswer'
import type { TranscriptionConfig } from '../standupTranscription'
import { type MeetingTurn, segmentDisplayText } from './transcriptSegments'
import { useMeetingTranscript } from './useMeetingTranscript'

const setMicEnabled = vi.hoisted(() => vi.fn())
vi.mock('../listening/startSystemAudioCapture', () => ({
  startSystemAudioCapture: async () => ({
    hasMic: true,
    hasSystemSound: true,
    onPcmFrame: () => () => {},
    setMicEnabled,
    stop() {},
  }),
}))

const turnOf = (memberId: string): MeetingTurn => ({
  key: `participant:${memberId}`,
  kind: 'participant',
  memberId,
  displayName: memberId,
})
const ines = turnOf('Ines')
const jonas = turnOf('Jonas')
const floor: MeetingTurn = { key: 'parking_lot', kind: 'parking_lot', displayName: 'Parking lot' }

let transcript: ReturnType<typeof useMeetingTranscript>
function Meeting({ config, turn }: { config: TranscriptionConfig; turn?: MeetingTurn }) {
  transcript = useMeetingTranscript('home', config, 'run', turn)
  return null
}

/** A back end that transcribes each session as told, or fails with the message. */
function openMeeting(texts: (string | Error)[], config: TranscriptionConfig = { provider: 'deepgram' }) {
  const calls: string[] = []
  const saves: TranscriptSegmentSaveInput[] = []
  let started = 0
  let listener = (_: TranscriptionDeltaEvent) => {}
  const bridge = {
    async startTranscription() {
      started += 1
      calls.push(`start ${started}`)
      return String(started)
    },
    async stopTranscription(id: string) {
      calls.push(`stop ${id}`)
      const text = texts[Number(id) - 1] ?? ''
      if (text instanceof Error) throw text
      return { text }
    },
    onTranscriptionDelta: (heard: typeof listener) => {
      listener = heard
      return () => {}
    },
    async saveTranscriptSegment(segment: TranscriptSegmentSaveInput) {
      calls.push(`${segment.completedAt ? 'save' : 'draft'} ${segment.text}`)
      saves.push(segment)
      return { ...segment, id: '', createdAt: '' }
    },
  }
  // Another workspace is shown by the time the last words are transcribed.
  const value = { inWorkspace: (id: string) => (id === 'home' ? bridge : {}) }
  Object.defineProperty(window, 'quartzMill', { configurable: true, value })

  const listenTo = async (turn?: MeetingTurn) => {
    draw(<Meeting config={config} turn={turn} />)
    await settled()
  }
  const say = async (kind: TranscriptionDeltaEvent['kind'], text: string) => {
    listener({ sessionId: String(started), kind, text })
    await settled()
  }
  return { calls, saves, listenTo, say, now: () => transcript }
}

test('each turn is saved before the next one begins, the last one after the meeting has gone', async () => {
  const { calls, saves, listenTo, say, now } = openMeeting(['I fixed refunds.', '', 'Ship on Monday.'])
  await listenTo(ines)
  await listenTo(undefined)
  now().toggleMic()
  await listenTo(jonas)
  expect(setMicEnabled).toHaveBeenLastCalledWith(false)
  // The service delivers nothing at the end: what was shown is kept.
  await say('partial', 'I review.')
  await listenTo(floor)
  draw(null)
  await expect
    .poll(() => calls)
    .toEqual([
      ...['start 1', 'stop 1', 'save I fixed refunds.'],
      ...['start 2', 'stop 2', 'save I review.'],
      ...['start 3', 'stop 3', 'save Ship on Monday.'],
    ])
  expect(saves[1]).toMatchObject({ standupRunId: 'run', participantMemberId: 'Jonas', provider: 'deepgram' })
  expect(saves[2]).not.toHaveProperty('participantMemberId')
})

test('a turn that is taken up again keeps what was said before', async () => {
  const { saves, listenTo, say, now } = openMeeting(['Refunds work.', '', 'One more thing.'])
  await listenTo(ines)
  await listenTo(jonas)
  await listenTo(ines)
  await say('final', 'One more')
  expect(now().segments.map(segmentDisplayText)).toEqual(['Refunds work. One more', ''])
  await expect.poll(() => saves.length, { timeout: 3000 }).toBe(3)
  await now().finish()
  expect(saves.map(({ text }) => text)).toEqual([
    ...['Refunds work.', '', 'Refunds work. One more', 'Refunds work. One more thing.'],
  ])
  expect(new Set([saves[0], saves[2], saves[3]].map(save => save?.startedAt)).size).toBe(1)
})

test('a transcription that failed is told, and not saved as silence', async () => {
  const { calls, listenTo, now } = openMeeting([new Error('No credits left.'), 'I review.'])
  await listenTo(ines)
  await listenTo(undefined)
  await expect.poll(() => now().notice).toBe('No credits left.')
  expect(now().segments).toMatchObject([{ error: 'No credits left.', active: false }])
  expect(calls).toEqual(['start 1', 'stop 1'])
  await listenTo(jonas)
  expect(now().notice).toBe('No credits left.')
  // The screen that told it closes now.
  expect(await now().finish()).toBe('The transcript is incomplete (Ines). No credits left.')
  await settled()
  expect(now().notice).toBeUndefined()
})

test('without an audio model nobody is recorded, and the first turn says why', async () => {
  const { calls, listenTo, now } = openMeeting([], { provider: 'openrouter' })
  await listenTo(ines)
  expect(now().notice).toBe('Choose an OpenRouter audio model before transcribing.')
  expect(now().segments).toEqual([])
  await now().finish()
  expect(calls).toEqual([])
})
