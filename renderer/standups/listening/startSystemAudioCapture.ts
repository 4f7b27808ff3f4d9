import { floatToPcm16 } from './pcm'
import { holdSoundRoom, SYSTEM_DELAY_SECONDS } from './soundRoom'

/** The computer's sound comes late, and frames are sent when they are full. */
const UNDER_WAY_SECONDS = 0.3
/** The clock of the sound may stand still, as when the computer goes to sleep. */
const LONGEST_REST_MS = 3000

export interface SystemAudioCapture {
  readonly hasMic: boolean
  /** False where only the microphone is heard. */
  readonly hasSystemSound: boolean
  /** About four frames a second. Returns how to take it back. */
  onPcmFrame(listener: (frame: Int16Array<ArrayBuffer>) => void): () => void
  /** Calls when one of the two comes or goes, such as a headset that is pulled out. */
  onSourceChange(listener: () => void): void
  setMicEnabled(isEnabled: boolean): void
  /** The room is heard no longer. What the computer said last is still on its way, and comes before this settles. */
  stop(): Promise<void>
}

/** By the clock of the sound, which falls behind on a busy machine. */
function hearRest(frames: AudioNode): Promise<unknown> {
  const { context } = frames
  const clock = new ConstantSourceNode(context, { offset: 0 })
  clock.connect(frames)
  clock.start()
  clock.stop(context.currentTime + UNDER_WAY_SECONDS)
  const isHeard = new Promise(resolve => clock.addEventListener('ended', resolve))
  return Promise.race([isHeard, new Promise(resolve => setTimeout(resolve, LONGEST_REST_MS))])
}

/** Mixes the computer's sound with the microphone: one channel, 16,000 samples a second. */
export async function startSystemAudioCapture({ includeMic = true } = {}): Promise<SystemAudioCapture> {
  const { room, release } = holdSoundRoom()
  try {
    await room.open({ includeMic })
  } catch (error) {
    release()
    throw error
  }
  const { context, system, microphone } = room
  const frames = new AudioWorkletNode(context, 'frames', { channelCount: 1, channelCountMode: 'explicit' })
  const micGain = new GainNode(context)
  // What still arrives was said in the turn before, which hears it as well.
  const systemGain = new GainNode(context, { gain: 0 })
  systemGain.gain.setValueAtTime(1, context.currentTime + SYSTEM_DELAY_SECONDS)
  system.output.connect(systemGain).connect(frames)
  if (includeMic) microphone.output.connect(micGain).connect(frames)
  // It plays nothing, but only what leads to the output is worked on.
  frames.connect(context.destination)

  const listeners = new Set<(frame: Int16Array<ArrayBuffer>) => void>()
  frames.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
    if (listeners.size === 0) return
    const frame = floatToPcm16(data)
    for (const listener of listeners) listener(frame)
  }
  let forgetSources = () => {}
  let isOver = false
  return {
    get hasMic() {
      return includeMic && microphone.isLive
    },
    get hasSystemSound() {
      return !system.isMissing
    },
    onPcmFrame(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    onSourceChange(listener) {
      forgetSources = room.onChange(listener)
    },
    setMicEnabled(isEnabled) {
      micGain.gain.value = isEnabled ? 1 : 0
    },
    async stop() {
      if (isOver) return
      isOver = true
      forgetSources()
      micGain.gain.value = 0
      await hearRest(frames)
      listeners.clear()
      system.output.disconnect(systemGain)
      if (includeMic) microphone.output.disconnect(micGain)
      frames.disconnect()
      frames.port.postMessage('end')
      release()
    },
  }
}
