import framesAddress from './frames.worklet.ts?worker&url'
import { SoundSource } from './SoundSource'

/** In samples a second. Every source is resampled to this rate, which all speech services take. */
export const TARGET_SAMPLE_RATE = 16_000
const RECOVERY_MS = 2000

/** The sound isn't played on any device: the recording would stop when that device is disconnected. */
const WITHOUT_OUTPUT = { sampleRate: TARGET_SAMPLE_RATE, sinkId: { type: 'none' } }

export const NOTHING_TO_HEAR = "Neither this computer's sound nor a microphone can be recorded."

const isMac = navigator.platform.startsWith('Mac')
const isLinux = navigator.platform.startsWith('Linux')

/** How long after it was played the computer's sound is recorded. */
export const SYSTEM_DELAY_SECONDS = isLinux ? 0.2 : 0.1

/**
 * How long after a clip has ended its last sound may still be recorded, on a busy machine as well. Nobody in a call has
 * heard the clip's end and answered by then.
 */
const OWN_VOICE_SECONDS = 0.7

/** The computer's sound isn't processed: that would lower its volume for every program, and leave it lowered. */
const RAW = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }

/**
 * Echo cancellation for "all" takes what the loudspeakers play out of the microphone's sound, whichever program plays
 * it. The microphone's level is left to the program in which the meeting is held.
 */
const VOICE = { echoCancellation: 'all', noiseSuppression: true, autoGainControl: false }

async function requestSystemSound(): Promise<MediaStreamTrack | undefined> {
  const wanted = { video: { displaySurface: 'window' }, windowAudio: 'system', audio: RAW }
  const display = await navigator.mediaDevices.getDisplayMedia(wanted)
  for (const track of display.getVideoTracks()) track.stop()
  return display.getAudioTracks()[0]
}

async function requestMicrophone(): Promise<MediaStreamTrack | undefined> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: VOICE })
  return stream.getAudioTracks()[0]
}

/** Records the computer's sound and the microphone, for as long as somebody holds it. */
class SoundRoom {
  readonly context = new AudioContext(WITHOUT_OUTPUT)
  readonly system = new SoundSource(this.context, requestSystemSound, () => {
    this.tell()
    // On Linux the track also ends when the sound server restarts. Elsewhere only the user ends it.
    if (isLinux && !this.system.isLive) setTimeout(() => this.system.reopen(), RECOVERY_MS)
  })
  readonly microphone = new SoundSource(this.context, requestMicrophone, () => {
    this.tell()
    this.replaceMicrophone()
  })
  private readonly listeners = new Set<() => void>()
  private readonly prepared = this.context.audioWorklet.addModule(framesAddress)

  constructor() {
    this.prepared.catch(() => {})
    navigator.mediaDevices.addEventListener('devicechange', this.replaceMicrophone)
  }

  /**
   * Opens the sources that aren't open, and waits for the first of them only: the other may take a second longer, and
   * somebody's first words would be lost. Fails if neither can be recorded, and on a Mac also without the computer's
   * sound, since the user can permit that.
   */
  async open({ includeMic = true } = {}): Promise<void> {
    const sources = includeMic ? [this.system, this.microphone] : [this.system]
    const isRecording = () => sources.some(({ isLive }) => isLive)
    const openings = sources.map(source => source.open())
    const opening = Promise.all(openings).then(() => this.tell())
    await this.prepared
    await Promise.race(openings)
    if (!isRecording() || isMac) await opening
    if (isMac && !this.system.isLive)
      throw new Error('No system audio was captured. Grant Screen Recording permission and try again.')
    if (!isRecording()) throw new Error(NOTHING_TO_HEAR)
  }

  /** Calls the listener whenever a source begins or ends. Returns the function that removes it. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /**
   * Mutes the computer's sound until the end of a clip that was just played has passed, so that it isn't transcribed.
   * The microphone stays on.
   */
  passOverClip(): void {
    const { gain } = this.system.output
    gain.value = 0
    gain.setValueAtTime(1, this.context.currentTime + OWN_VOICE_SECONDS)
  }

  close(): void {
    navigator.mediaDevices.removeEventListener('devicechange', this.replaceMicrophone)
    this.system.close()
    this.microphone.close()
    void this.context.close()
  }

  /** Called when a device was connected or disconnected, which may have been the microphone. */
  private readonly replaceMicrophone = () => void this.microphone.reopen()

  private tell(): void {
    for (const listener of this.listeners) listener()
  }
}

let shared: SoundRoom | undefined
let holders = 0

/**
 * Opens the one room that all recordings share, and keeps it open until it is released. Opening it takes a moment, so
 * whoever records several times in a row holds it in between.
 */
export function holdSoundRoom(): { room: SoundRoom; release(): void } {
  shared ??= new SoundRoom()
  const room = shared
  holders += 1
  let isHeld = true
  return {
    room,
    release() {
      if (!isHeld) return
      isHeld = false
      holders -= 1
      if (holders > 0) return
      shared = undefined
      room.close()
    },
  }
}
