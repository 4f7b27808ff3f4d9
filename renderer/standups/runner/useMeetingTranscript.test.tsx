/*
 * Checks how `useMeetingTranscript` starts, stops, retries and saves the transcription of each
 * turn, with sound capture mocked and the back end scripted. `openMeeting` puts its bridge on
 * `window`, and `listenTo` draws `Meeting` with another turn, which makes the hook end the old
 * turn and begin the new one. The bridge numbers its sessions from 1 and answers each stop from
 * the entry of that number. Starts, stops and saves are logged in order in `calls`, and `now`
 * gives what the hook returned last.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { TranscriptionDeltaEvent, TranscriptionStopResult } from '../../../shared/standups/transcription'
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
    onSourceChange() {},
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

/**
 * Replaced at each render, so a test has to read it through `now()` again after a step instead of
 * keeping an old result.
 */
let transcript: ReturnType<typeof useMeetingTranscript>
function Meeting({ config, turn }: { config: TranscriptionConfig; turn?: MeetingTurn }) {
  transcript = useMeetingTranscript({ workspaceId: 'home', config, runId: 'run', turn })
  return null
}

/** A text that comes only after so many tries have missed the service. */
interface Delayed {
  later: string
  /**
   * Counts the stop at the end of the turn as well: with 1, that stop fails and the first try
   * after it gets the text.
   */
  misses: number
}
const AWAY = 'The service is away.'

/** Stands in for the back end. Each session is transcribed as its entry in `texts`, or fails with that. */
function openMeeting(
  texts: (string | Error | Delayed | TranscriptionStopResult)[],
  config: TranscriptionConfig = { provider: 'deepgram' },
) {
  const calls: string[] = []
  const saves: TranscriptSegmentSaveInput[] = []
  let started = 0
  const listeners = new Set<(delta: TranscriptionDeltaEvent) => void>()
  const tell = (delta: TranscriptionDeltaEvent) => {
    for (const listener of listeners) listener(delta)
  }
  const bridge = {
    async startTranscription() {
      started += 1
      calls.push(`start ${started}`)
      return String(started)
    },
    async stopTranscription(id: string, keepsIncomplete: boolean) {
      calls.push(`stop ${id}`)
      await settled()
      // A repeated stop carries the same id and so meets the same entry again. A session without
      // an entry is answered with silence.
      const text = texts[Number(id) - 1] ?? ''
      if (typeof text === 'string') return { text }
      if ('text' in text) return text
      const isLost = text instanceof Error
      if (!isLost && text.misses === 0) return { text: text.later }
      if (!isLost) text.misses -= 1
      tell({ sessionId: id, kind: 'error', text: isLost ? text.message : AWAY })
      // An `Error` is final, whereas a delayed text can be asked for again if the caller wants
      // incomplete sessions kept.
      return { text: '', trouble: isLost ? text.message : AWAY, canTryAgain: !isLost && keepsIncomplete }
    },
    onTranscriptionDelta(listener: typeof tell) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    async saveTranscriptSegment(segment: TranscriptSegmentSaveInput) {
      // A segment without `completedAt` belongs to a turn that still goes on, so it is logged as a
      // draft.
      calls.push(`${segment.completedAt ? 'save' : 'draft'} ${segment.text}`)
      saves.push(segment)
      return { ...segment, id: '', createdAt: '' }
    },
  }
  // Only the meeting's own workspace takes its segments, since another one may be shown in the end.
  const value = { inWorkspace: (id: string) => (id === 'home' ? bridge : {}) }
  // Configurable, since each test defines the property anew and that would throw otherwise.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value })

  const listenTo = async (turn?: MeetingTurn) => {
    draw(<Meeting config={config} turn={turn} />)
    await settled()
  }
  const say = async (kind: TranscriptionDeltaEvent['kind'], text: string) => {
    tell({ sessionId: String(started), kind, text })
    await settled()
  }
  return { calls, saves, listenTo, say, now: () => transcript }
}

test('each turn is saved before the next one is sent to the gateway, the last one after the meeting has gone', async () => {
  const { calls, saves, listenTo, say, now } = openMeeting(['I fixed refunds.', '', 'Ship on Monday.'], {
    provider: 'openrouter',
    model: 'listener',
  })
  await listenTo(ines)
  await listenTo(undefined)
  now().toggleMic()
  await listenTo(jonas)
  expect(setMicEnabled).toHaveBeenLastCalledWith(false)
  // The service returns no text for this turn, so the words that were shown live are saved.
  await say('partial', 'I review.')
  await listenTo(floor)
  // Unmounting ends the third turn through the cleanup of the effects, and its save comes after
  // that, hence the polling.
  draw(null)
  await expect
    .poll(() => calls)
    .toEqual([
      ...['start 1', 'stop 1', 'save I fixed refunds.'],
      ...['start 2', 'stop 2', 'save I review.'],
      ...['start 3', 'stop 3', 'save Ship on Monday.'],
    ])
  expect(saves[1]).toMatchObject({ standupRunId: 'run', participantMemberId: 'Jonas', model: 'listener' })
  expect(saves[2]).not.toHaveProperty('participantMemberId')
})

test('live, nobody waits for the turn before to be written down, and the end for all of them', async () => {
  const { calls, listenTo, now } = openMeeting(['I fixed refunds.', 'I review.'])
  await listenTo(ines)
  await listenTo(jonas)
  await now().finish()
  // Deepgram gets no `after` promise, so the second session starts before the first text is saved.
  expect(calls.slice(0, 3)).toEqual(['start 1', 'stop 1', 'start 2'])
  expect(calls).toEqual(expect.arrayContaining(['save I fixed refunds.', 'save I review.']))
})

test('what a service that was away has cost comes in the end, under its speaker', async () => {
  const { calls, saves, listenTo, now } = openMeeting([
    { later: 'I fixed refunds.', misses: 1 },
    'I review.',
    'Also tests.',
  ])
  await listenTo(ines)
  await listenTo(jonas)
  await expect.poll(() => now().segments[0]?.error).toBe('The service is away.')
  await listenTo(ines)
  expect(await now().finish()).toBeUndefined()
  // The first take was still empty when the second was saved. The retry stops session 1 again,
  // fills the first take and saves the whole segment once more.
  expect(calls.slice(-3)).toEqual([...['save Also tests.', 'stop 1', 'save I fixed refunds. Also tests.']])
  expect(saves.at(-1)).toMatchObject({ participantMemberId: 'Ines', completedAt: expect.any(String) })
})

// The pauses add up to tries at 0, 10, 30, 70, 130 and 190 seconds, and the stop at the end of the
// turn uses up one miss before them. With 5 misses, four tries fail and the one at 130 seconds
// succeeds. With 7, all six fail and the loss is returned.
test.each([
  { minutes: 2, misses: 5, loss: undefined },
  { minutes: 4, misses: 7, loss: `The transcript is incomplete (Ines). ${AWAY}` },
])('after $minutes minutes without a network it is missing: $loss', async ({ misses, loss }) => {
  const { calls, listenTo, now } = openMeeting([{ later: 'I fixed refunds.', misses }, 'I review.'])
  await listenTo(ines)
  await listenTo(jonas)
  await expect.poll(() => now().segments[0]?.error).toBe(AWAY)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const finished = now().finish()
  await vi.advanceTimersByTimeAsync(60_000)
  // The other turns are saved already.
  expect(calls).toContain('save I review.')
  expect(now().notice).toBe(AWAY)
  // Makes 200 seconds in all, just past the last try at 190.
  await vi.advanceTimersByTimeAsync(140_000)
  expect(await finished).toBe(loss)
  expect(calls.filter(call => call === 'save I fixed refunds.')).toHaveLength(loss ? 0 : 1)
})

test('a turn that is taken up again keeps what was said before', async () => {
  const { saves, listenTo, say, now } = openMeeting(['Refunds work.', '', 'One more thing.'])
  await listenTo(ines)
  await listenTo(jonas)
  await listenTo(ines)
  await say('final', 'One more')
  expect(now().segments.map(segmentDisplayText)).toEqual(['Refunds work. One more', ''])
  // The third save is the draft that the hook writes once the words have stayed the same for 1200
  // ms.
  await expect.poll(() => saves.length).toBe(3)
  await now().finish()
  expect(saves.map(({ text }) => text)).toEqual([
    'Refunds work.',
    '',
    'Refunds work. One more',
    'Refunds work. One more thing.',
  ])
  // Ines's three saves share the start of her first take. `saves[1]` is left out because it is
  // Jonas's.
  expect(new Set([saves[0], saves[2], saves[3]].map(save => save?.startedAt)).size).toBe(1)
})

test('a transcription that failed is told, and not saved as silence', async () => {
  const { calls, listenTo, now } = openMeeting([new Error('No credits left.'), 'I review.'])
  await listenTo(ines)
  await listenTo(undefined)
  await expect.poll(() => now().notice).toBe('No credits left.')
  expect(now().segments).toMatchObject([{ error: 'No credits left.', active: false }])
  // Nothing was heard live either, so `settle` returns before it saves.
  expect(calls).toEqual(['start 1', 'stop 1'])
  await listenTo(jonas)
  expect(now()).toMatchObject({ notice: 'No credits left.', isKept: false })
  // The notice is shown on the meeting's screen, which closes now, so the loss is returned as well.
  expect(await now().finish()).toBe('The transcript is incomplete (Ines). No credits left.')
  await settled()
  // Saving Jonas's words has cleared the notice, though Ines's are still missing.
  expect(now().notice).toBeUndefined()
})

test('whoever lacks words is named in the end, also when others of theirs are there', async () => {
  const { listenTo, now } = openMeeting([
    new Error('No credits left.'),
    { text: 'I review.', trouble: 'The connection broke.' },
    'Also tests.',
  ])
  for (const turn of [ines, jonas, ines]) await listenTo(turn)
  // Saving her second take cleared Ines's error, and `finish` sets it again from the list of lost
  // takes. Jonas is named although part of his turn was saved.
  expect(await now().finish()).toBe('The transcript is incomplete (Ines, Jonas). The connection broke.')
})

test('without an audio model nobody is recorded, and the first turn says why', async () => {
  const { calls, listenTo, now } = openMeeting([], { provider: 'openrouter' })
  await listenTo(ines)
  // `begin` returns before it adds a segment or starts a session, so `finish` finds no turn to
  // end.
  expect(now().notice).toBe('Choose an OpenRouter audio model before transcribing.')
  expect(now().segments).toEqual([])
  await now().finish()
  expect(calls).toEqual([])
})
