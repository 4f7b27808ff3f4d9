import { floatToPcm16 } from './pcm'
import { holdSoundRoom, SYSTEM_DELAY_SECONDS } from './soundRoom'

/** How long sound is on its way: the computer's is recorded with a delay, and a frame is only sent when it is full. */
const UNDER_WAY_SECONDS = 0.3
/** The audio clock may stand still, for instance while the computer sleeps. Nobody waits longer than this for it. */
const LONGEST_REST_MS = 3000

export interface SystemAudioCapture {
  readonly hasMic: boolean
  /** False if only the microphone can be recorded. */
  readonly hasSystemSound: boolean
  /** Calls the listener with about four frames a second. Returns the function that removes it. */
  onPcmFrame(listener: (frame: Int16Array<ArrayBuffer>) => void): () => void
  /** Calls the listener when a source begins or ends, for instance when a headset is disconnected. */
  onSourceChange(listener: () => void): void
  setMicEnabled(isEnabled: boolean): void
  /** Ends the recording. Settles once the frames with the last sound have been sent. */
  stop(): Promise<void>
}

/** Waits until the last sound has arrived. The audio clock measures it, since that falls behind on a busy machine. */
function awaitLastSound(frames: AudioNode): Promise<unknown> {
  const { context } = frames
  const clock = new ConstantSourceNode(context, { offset: 0 })
  clock.connect(frames)
  clock.start()
  clock.stop(context.currentTime + UNDER_WAY_SECONDS)
  const hasArrived = new Promise(resolve => clock.addEventListener('ended', resolve))
  return Promise.race([hasArrived, new Promise(resolve => setTimeout(resolve, LONGEST_REST_MS))])
}

/** Records the computer's sound mixed with the microphone, on one channel with 16,000 samples a second. */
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
  // The sound that arrives first was played before this capture began, and belongs to the turn before.
  const systemGain = new GainNode(context, { gain: 0 })
  systemGain.gain.setValueAtTime(1, context.currentTime + SYSTEM_DELAY_SECONDS)
  system.output.connect(systemGain).connect(frames)
  if (includeMic) microphone.output.connect(micGain).connect(frames)
  // The node plays nothing, but the browser only runs nodes that are connected to the output.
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
      await awaitLastSound(frames)
      listeners.clear()
      system.output.disconnect(systemGain)
      if (includeMic) microphone.output.disconnect(micGain)
      frames.disconnect()
      frames.port.postMessage('end')
      release()
    },
  }
}
