import framesAddress from './frames.worklet.ts?worker&url'
import { floatToPcm16 } from './pcm'
import { openRecordedSources, type RecordedSources } from './recordedSources'

const TARGET_SAMPLE_RATE = 16_000
/** The computer's sound comes some 0.2 s late, and frames are sent when they are full. */
const UNDER_WAY_MS = 300

export interface SystemAudioCapture {
  hasMic: boolean
  /** False where only the microphone is heard. */
  hasSystemSound: boolean
  /** About four frames a second. Returns how to take it back. */
  onPcmFrame(listener: (frame: Int16Array<ArrayBuffer>) => void): () => void
  setMicEnabled(isEnabled: boolean): void
  /** The room is heard no longer. What the computer said last is still on its way, and comes before this settles. */
  stop(): Promise<void>
}

/** Mixes the computer's sound with the microphone: one channel, 16,000 samples a second. */
export async function startSystemAudioCapture(options?: {
  includeMic?: boolean
}): Promise<SystemAudioCapture> {
  const sources = await openRecordedSources(options)
  const context = new AudioContext({ sampleRate: TARGET_SAMPLE_RATE })
  try {
    await context.audioWorklet.addModule(framesAddress)
    return buildCapture(context, sources)
  } catch (error) {
    sources.stop()
    void context.close()
    throw error
  }
}

function buildCapture(
  context: AudioContext,
  { system, microphone, stop }: RecordedSources,
): SystemAudioCapture {
  const frames = new AudioWorkletNode(context, 'frames', { channelCount: 1, channelCountMode: 'explicit' })
  const micGain = new GainNode(context)
  if (system) context.createMediaStreamSource(system).connect(frames)
  if (microphone) context.createMediaStreamSource(microphone).connect(micGain).connect(frames)
  // It plays nothing, but only what leads to the output is worked on.
  frames.connect(context.destination)

  const listeners = new Set<(frame: Int16Array<ArrayBuffer>) => void>()
  frames.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
    if (listeners.size === 0) return
    const frame = floatToPcm16(data)
    for (const listener of listeners) listener(frame)
  }
  return {
    hasMic: !!microphone,
    hasSystemSound: !!system,
    onPcmFrame(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    setMicEnabled(isEnabled) {
      micGain.gain.value = isEnabled ? 1 : 0
    },
    async stop() {
      micGain.gain.value = 0
      await new Promise(resolve => setTimeout(resolve, UNDER_WAY_MS))
      listeners.clear()
      stop()
      if (context.state !== 'closed') void context.close()
    },
  }
}
