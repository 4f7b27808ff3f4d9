/*
 * Tests the way of the sound from the devices through the capture to the transcribed text. The
 * requests for the screen and the microphone are answered with two different tones, so the frames
 * reveal which source was heard. For the transcription, a bridge in memory logs the order of
 * starts, sounds and stops, and answers a stop only when the test says so. Tests that hold the
 * sound room release it at their end, or it would outlast them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { TranscriptionDeltaEvent } from '../../../shared/standups/transcription'
import { draw } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { recordClip } from './recordClip'
import { holdSoundRoom } from './soundRoom'
import { type SystemAudioCapture, startSystemAudioCapture } from './startSystemAudioCapture'
import { useTranscriptionSession } from './useTranscriptionSession'

const context = new AudioContext()

/** A stream that plays a tone of one frequency. */
function hum(frequency: number): MediaStream {
  // Each call makes a new stream. A capture stops its tracks, and a stopped track can't be used
  // again. At a gain of 0.3, both tones together peak at 0.6 and aren't clipped.
  const destination = context.createMediaStreamDestination()
  const oscillator = new OscillatorNode(context, { frequency })
  oscillator.connect(new GainNode(context, { gain: 0.3 })).connect(destination)
  oscillator.start()
  return destination.stream
}

/**
 * In hertz. At 16,000 samples a second, a frame of 4096 holds exactly 128 and 384 periods of these
 * tones, so neither leaks into the measurement of the other.
 */
const SYSTEM = 500
const MICROPHONE = 1500
const display = vi.spyOn(navigator.mediaDevices, 'getDisplayMedia')
const microphone = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
/**
 * Rejects as a browser does that finds no device. It is a function so that the rejection arises
 * only when a device is asked for.
 */
const nothing = () => Promise.reject(new DOMException('', 'NotFoundError'))

// The reset also clears the recorded calls, on whose number some tests rely.
beforeEach(() => {
  display.mockReset().mockImplementation(async () => hum(SYSTEM))
  microphone.mockReset().mockImplementation(async () => hum(MICROPHONE))
})

/** Returns which of the two tones the capture's next frames hold. */
async function heard(capture: SystemAudioCapture): Promise<number[]> {
  // Only frames that arrive from now on count. The last of at least three is examined, because the
  // first may still hold sound from before a change. A frame lasts 4096 / 16,000 s = 256 ms, so
  // this takes about 0.8 s.
  const frames: Int16Array[] = []
  const unsubscribe = capture.onPcmFrame(frame => frames.push(frame))
  await expect.poll(() => frames.length).toBeGreaterThan(2)
  unsubscribe()
  const last = frames.at(-1)!
  expect(last).toHaveLength(4096)
  return tonesIn(last)
}

function tonesIn(samples: Int16Array): number[] {
  // The filter runs over the tones in a fixed order, so the system's tone comes first in the
  // result whenever both are heard.
  return [SYSTEM, MICROPHONE].filter(frequency => {
    // Correlates the samples with a cosine and a sine of the frequency, so the phase of the tone
    // doesn't matter.
    const angle = (2 * Math.PI * frequency) / 16_000
    const [real, imaginary] = [Math.cos, Math.sin].map(wave =>
      samples.reduce((sum, sample, index) => sum + sample * wave(angle * index), 0),
    )
    // A tone of amplitude A yields about A / 2. At a gain of 0.3 that is some 9800 / 2 = 4900, far
    // above the limit of 500.
    return Math.hypot(real!, imaginary!) / samples.length > 500
  })
}

test('a capture mixes the computer with the microphone, which can be muted', async () => {
  const capture = await startSystemAudioCapture()
  expect(await heard(capture)).toEqual([SYSTEM, MICROPHONE])
  capture.setMicEnabled(false)
  expect(await heard(capture)).toEqual([SYSTEM])
  await capture.stop()
  // Covers the streams that both spies have handed out, one track each, hence two times "ended".
  const results = [...display.mock.settledResults, ...microphone.mock.settledResults]
  const tracks = results.flatMap(({ value }) => (value as MediaStream).getTracks())
  await expect.poll(() => tracks.map(({ readyState }) => readyState)).toEqual(['ended', 'ended'])
})

test('a meeting opens its ears once, and a headset that is pulled out costs no turn', async () => {
  const { room, release } = holdSoundRoom()
  await room.open()
  const first = await startSystemAudioCapture()
  expect(await heard(first)).toEqual([SYSTEM, MICROPHONE])
  // Isn't awaited: the next turn begins while this one is still stopping.
  void first.stop()
  const second = await startSystemAudioCapture()
  // The very first frame is needed here, which heard would pass over. Its first 1600 samples are
  // 100 ms.
  const beginning = await new Promise<Int16Array>(resolve => second.onPcmFrame(resolve))
  // The computer's sound that arrives first was played during the turn before.
  expect(tonesIn(beginning.subarray(0, 1600))).toEqual([MICROPHONE])
  expect(await heard(second)).toEqual([SYSTEM, MICROPHONE])
  expect([display.mock.calls.length, microphone.mock.calls.length]).toEqual([1, 1])

  const changed = vi.fn()
  second.onSourceChange(changed)
  const pullOut = async () => {
    const [track] = ((await microphone.mock.results.at(-1)!.value) as MediaStream).getTracks()
    // stop ends the track without firing "ended", which a browser fires only if the track ends by
    // itself. The event is therefore dispatched by hand.
    track!.stop()
    track!.dispatchEvent(new Event('ended'))
  }
  // When the headset is disconnected, the built-in microphone takes over.
  await pullOut()
  await expect.poll(() => second.hasMic).toBe(true)
  expect(await heard(second)).toEqual([SYSTEM, MICROPHONE])
  // Refuses just the next request. The one that follows the device change is answered with a tone
  // again.
  microphone.mockImplementationOnce(nothing)
  await pullOut()
  // The three changes are the first track's end, its replacement's beginning and the replacement's
  // end. The refused request adds none.
  expect([second.hasMic, changed.mock.calls.length]).toEqual([false, 3])
  expect(await heard(second)).toEqual([SYSTEM])
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'))
  await expect.poll(() => second.hasMic).toBe(true)
  await second.stop()
  release()
})

test('whoever answers to a clip is heard from its end, but not the clip', async () => {
  const { room, release } = holdSoundRoom()
  await room.open()
  room.passOverClip()
  const capture = await startSystemAudioCapture()
  const beginning = await new Promise<Int16Array>(resolve => capture.onPcmFrame(resolve))
  expect(tonesIn(beginning)).toEqual([MICROPHONE])
  expect(await heard(capture)).toEqual([SYSTEM, MICROPHONE])
  await capture.stop()
  release()
})

test('what can be heard is recorded, and only nothing at all is a failure', async () => {
  microphone.mockImplementation(nothing)
  // With the microphone refused, the clip is made from the computer's sound alone. A WAV file
  // begins with the letters RIFF.
  const { base64, ...clip } = await recordClip(600)
  expect([atob(base64).slice(0, 4), clip]).toEqual(['RIFF', { mimeType: 'audio/wav', durationMs: 600 }])

  display.mockImplementation(nothing)
  await expect(startSystemAudioCapture()).rejects.toThrow('Neither')
  microphone.mockImplementation(async () => hum(MICROPHONE))
  // The request for the computer's sound stays open, and the capture begins without waiting for
  // it. Until the answer comes, the sound doesn't count as missing, so hasSystemSound is true
  // although only the microphone is heard.
  const late = heldAnswer<MediaStream>()
  display.mockImplementationOnce(() => late.answer)
  const capture = await startSystemAudioCapture()
  expect(capture).toMatchObject({ hasMic: true, hasSystemSound: true })
  expect(await heard(capture)).toEqual([MICROPHONE])
  const changed = vi.fn()
  capture.onSourceChange(changed)
  late.fail(new DOMException('', 'NotFoundError'))
  await expect.poll(() => changed.mock.calls.length).toBe(1)
  expect(capture.hasSystemSound).toBe(false)
  await capture.stop()
})

/** Stands in for the back end. It answers each stop when the test says so. */
function openSessions() {
  const calls: string[] = []
  // Sessions are numbered from 1, so session "2" is answered by the second entry. There are
  // answers for three sessions.
  const stops = [1, 2, 3].map(() => heldAnswer<{ text: string }>())
  let tell = (_: TranscriptionDeltaEvent) => {}
  let started = 0
  const bridge = {
    startTranscription: async () => {
      started += 1
      calls.push(`start ${started}`)
      return String(started)
    },
    sendTranscriptionChunk: async (id: string) => {
      // Chunks in a row for the same session make one entry, so the log doesn't depend on how many
      // frames were sent.
      if (calls.at(-1) !== `sound ${id}`) calls.push(`sound ${id}`)
    },
    stopTranscription: (id: string) => {
      calls.push(`stop ${id}`)
      return stops[Number(id) - 1]!.answer
    },
    onTranscriptionDelta: (listener: typeof tell) => {
      tell = listener
      return () => {}
    },
  }
  // It has to be configurable, or the next test that calls openSessions couldn't define it again.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: bridge })
  return { calls, stops, tell: (delta: TranscriptionDeltaEvent) => tell(delta) }
}

/**
 * Set at each render, so the tests read the latest state and not the one from the first render.
 */
let session: ReturnType<typeof useTranscriptionSession>
function Session() {
  session = useTranscriptionSession()
  return null
}
const options = { provider: 'deepgram' } as const
const seen = () => expect.poll(() => session.state)

test('a turn is heard while the one before it is still being transcribed', async () => {
  const { calls, stops, tell } = openSessions()
  const { release } = holdSoundRoom()
  draw(<Session />)
  await session.start(options)
  await expect.poll(() => calls).toEqual(['start 1', 'sound 1'])
  // Deltas of a session that isn't the turn's own must leave its text alone.
  tell({ sessionId: 'another', kind: 'final', text: 'Not ours.' })
  tell({ sessionId: '1', kind: 'final', text: 'Refunds work.' })
  tell({ sessionId: '1', kind: 'partial', text: 'Today' })
  await seen().toMatchObject({ status: 'active', liveText: 'Refunds work.', partial: 'Today', hasMic: true })

  // The first turn's last sound is still on its way when the next turn begins.
  calls.push('next')
  // Not awaited, since its text is given only after the second turn has begun.
  const first = session.stop()
  await session.start(options)
  await seen().toMatchObject({ status: 'active', liveText: '', partial: '' })
  // The marker separates the sounds, so "sound 1" is logged anew after it. That proves that the
  // last frame arrived before the session was stopped, and that the second session began only
  // after that stop.
  await expect.poll(() => calls.slice(2)).toEqual(['next', 'sound 1', 'stop 1', 'start 2', 'sound 2'])
  stops[0]!.give({ text: 'Refunds work. Today I test.' })
  expect(await first).toBe('Refunds work. Today I test.')

  // The third turn's session has to wait for the second one's text. It is recorded meanwhile.
  const rest = session.stop()
  const third = session.start({ ...options, after: rest })
  // In 600 ms, two frames of 256 ms are completed. They are held, as the third session can't begin
  // before the second one's text is there.
  await new Promise(resolve => setTimeout(resolve, 600))
  const last = session.stop()
  // The second turn's session is stopped once its last sound has arrived.
  await expect.poll(() => calls.slice(7)).toEqual(['stop 2'])
  stops[1]!.give({ text: 'I review.' })
  expect(await rest).toBe('I review.')
  await third
  stops[2]!.give({ text: 'Done.' })
  expect(await last).toBe('Done.')
  // The third turn had already ended when its session began, and its sound is still sent before
  // the stop.
  expect(calls.slice(8)).toEqual(['start 3', 'sound 3', 'stop 3'])
  await seen().toMatchObject({ status: 'idle', liveText: 'Done.', hasMic: true })
  expect(display).toHaveBeenCalledOnce()
  release()
})

test('a transcription that failed is no silence', async () => {
  const { calls, stops, tell } = openSessions()
  draw(<Session />)
  await session.start(options)
  const stopping = session.stop()
  await expect.poll(() => calls).toContain('stop 1')
  // The error has to come after "stop 1" is logged: TranscribedTurn forgets earlier failures when
  // it asks for the stop. Empty text alone would pass for silence.
  tell({ sessionId: '1', kind: 'error', text: 'No credits left.' })
  stops[0]!.give({ text: '' })
  await expect(stopping).rejects.toThrow('No credits left.')

  display.mockImplementation(nothing)
  microphone.mockImplementation(nothing)
  const onIncomplete = vi.fn()
  await expect(session.start({ ...options, onIncomplete })).rejects.toThrow('Neither')
  await seen().toMatchObject({ status: 'error', error: expect.stringContaining('Neither') })
  await expect(session.stop()).rejects.toThrow('Neither')
  // Both start and stop fail, but the loss is reported once, when the turn is stopped. It offers
  // no tryAgain, since nothing was recorded that could be transcribed.
  expect(onIncomplete).toHaveBeenCalledExactlyOnceWith({ trouble: expect.stringContaining('Neither') })
})
