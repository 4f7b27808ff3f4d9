import framesAddress from './frames.worklet.ts?worker&url'
import { SoundSource } from './SoundSource'

const SAMPLE_RATE = 16_000
const RECOVERY_MS = 2000

/** Without an output, which would take all that is recorded with it when it goes. */
const UNHEARD = { sampleRate: SAMPLE_RATE, sinkId: { type: 'none' } }

export const NOTHING_TO_HEAR = "Neither this computer's sound nor a microphone can be recorded."

const isMac = navigator.platform.startsWith('Mac')
const isLinux = navigator.platform.startsWith('Linux')

/** How much later than it is played the computer's sound arrives. */
export const SYSTEM_DELAY_SECONDS = isLinux ? 0.2 : 0.1

/** On a busy machine a clip arrives later than that. Nobody far away has heard its end and answered by then. */
const OWN_VOICE_SECONDS = 0.7

/** Anything that improves voices would turn the computer's output down for every program, and leave it so. */
const RAW = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }

/**
 * "all" takes out what loudspeakers play of other people, whatever program it comes from. The level of the microphone
 * belongs to the meeting that it is used in.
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

/** Whatever can be heard here, open for as long as somebody holds it. */
class SoundRoom {
  readonly context = new AudioContext(UNHEARD)
  readonly system = new SoundSource(this.context, requestSystemSound, () => {
    this.tell()
    // Only here it ends without the user's wish, when the sound server starts again.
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
   * Opens what isn't open, and waits until one of the two is heard: the other may come a second later, which would be
   * somebody's first words. Fails where nothing can be heard; on a Mac also without the computer's sound, since the user
   * can permit it.
   */
  async open({ includeMic = true } = {}): Promise<void> {
    const sources = includeMic ? [this.system, this.microphone] : [this.system]
    const isHeard = () => sources.some(({ isLive }) => isLive)
    const openings = sources.map(source => source.open())
    const opening = Promise.all(openings).then(() => this.tell())
    await this.prepared
    await Promise.race(openings)
    if (!isHeard() || isMac) await opening
    if (isMac && !this.system.isLive)
      throw new Error('No system audio was captured. Grant Screen Recording permission and try again.')
    if (!isHeard()) throw new Error(NOTHING_TO_HEAR)
  }

  /** Calls whenever something can be heard that couldn't, or no longer can. Returns how to take it back. */
  onChange(listener: () => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /** The end of a clip that was played here is still on its way, and is nobody's word. The microphone hears on. */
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

  /** Somebody may have pulled it out, or put in another one. */
  private readonly replaceMicrophone = () => void this.microphone.reopen()

  private tell(): void {
    for (const listener of this.listeners) listener()
  }
}

let shared: SoundRoom | undefined
let holders = 0

/** Whoever records several times in a row holds the room meanwhile: opening it takes a moment. */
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
