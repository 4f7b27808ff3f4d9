import { holdSystemSound, takeSystemSound } from './systemSound'

export interface RecordedSources {
  /** Nothing where the computer's sound can't be recorded. */
  system?: MediaStream
  /** Nothing where there is no microphone, or the user keeps it to themselves. */
  microphone?: MediaStream
  stop(): void
}

/** Whatever can be heard here: the computer, and the room. Fails when that is neither. */
export async function openRecordedSources({ includeMic = true } = {}): Promise<RecordedSources> {
  const release = holdSystemSound()
  const opening = includeMic ? openMicrophone() : undefined
  try {
    const track = await takeSystemSound()
    const system = track && new MediaStream([track])
    const microphone = await opening
    if (!system && !microphone)
      throw new Error("Neither this computer's sound nor a microphone can be recorded.")
    const stop = () => {
      for (const stream of [system, microphone]) stopAll(stream)
      release()
    }
    return { system, microphone, stop }
  } catch (error) {
    release()
    void opening?.then(stopAll)
    throw error
  }
}

function openMicrophone(): Promise<MediaStream | undefined> {
  // The level of the microphone belongs to the meeting that it is used in.
  const audio = { echoCancellation: true, noiseSuppression: true, autoGainControl: false }
  return navigator.mediaDevices.getUserMedia({ audio }).catch(() => undefined)
}

function stopAll(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}
