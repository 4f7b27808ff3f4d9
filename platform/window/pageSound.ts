import type { PageMessage } from './pageMessage'
import type { ShellMessage } from './pageShell'

type SoundMessage = Extract<ShellMessage, { kind: 'sound' }>

interface Track {
  readyState: 'live' | 'ended'
  stop(): void
  dispatchEvent(event: unknown): void
}

interface Stream {
  getAudioTracks(): [Track]
}

interface Buffer {
  duration: number
  copyToChannel(samples: Float32Array, channel: number): void
}

interface Context {
  currentTime: number
  createMediaStreamDestination(): { stream: Stream }
  createBuffer(channels: number, length: number, rate: number): Buffer
  createBufferSource(): { buffer: Buffer; connect(node: unknown): void; start(time: number): void }
  close(): Promise<void>
}

/** What the function below uses of the page's globals; the back end's types know none of them. */
interface Page {
  AudioContext: new (options: { sampleRate: number; sinkId: { type: 'none' } }) => Context
  DOMException: new (message: string, name: string) => Error
  Event: new (type: string) => unknown
  navigator: { mediaDevices: { getDisplayMedia(): Promise<Stream> } }
}

/**
 * Runs in the page, as text: it can use nothing from outside its braces. Gives the page a `getDisplayMedia` that has
 * the sound of the machine, without a picture and without asking, since the browser has none on this system. Returns
 * the function that takes the sound.
 */
export function pageSound(post: (message: PageMessage) => void): (message: SoundMessage) => void {
  const page = globalThis as unknown as Page
  const rate = 16_000
  const recordings = new Map<number, (message: SoundMessage) => void>()
  // What was still under way for this page before it was loaded anew must find nobody.
  let lastId = Date.now() * 1000

  page.navigator.mediaDevices.getDisplayMedia = () =>
    new Promise((resolve, reject) => {
      lastId += 1
      const id = lastId
      // An output would take the context with it when it goes.
      const context = new page.AudioContext({ sampleRate: rate, sinkId: { type: 'none' } })
      const destination = context.createMediaStreamDestination()
      const [track] = destination.stream.getAudioTracks()
      let end = 0
      const finish = () => {
        recordings.delete(id)
        void context.close()
      }
      recordings.set(id, ({ samples, isMissing }) => {
        if (isMissing) {
          finish()
          // The track ends as the browser would end it. Before there was any sound, nobody has it yet.
          track.stop()
          track.dispatchEvent(new page.Event('ended'))
          return reject(new page.DOMException("This computer's sound can't be recorded.", 'NotFoundError'))
        }
        // Nothing else tells that a track was stopped.
        if (track.readyState === 'ended') {
          finish()
          return post({ kind: 'hush', id })
        }
        resolve(destination.stream)
        const bytes = Uint8Array.from(atob(samples ?? ''), character => character.charCodeAt(0))
        const heard = Float32Array.from(new Int16Array(bytes.buffer), sample => sample / 32_768)
        // After a delay, pieces of silence are left out until the sound is in time again. Else it would be heard in the
        // next speaker's turn.
        const isLate = end - context.currentTime > 0.2
        if (isLate && heard.every(sample => Math.abs(sample) < 0.003)) return
        const piece = context.createBufferSource()
        piece.buffer = context.createBuffer(1, heard.length, rate)
        piece.buffer.copyToChannel(heard, 0)
        piece.connect(destination)
        // A piece that is late plays late, so that none is lost.
        end = Math.max(end, context.currentTime + 0.1)
        piece.start(end)
        end += piece.buffer.duration
      })
      post({ kind: 'listen', id })
    })

  return message => recordings.get(message.id)?.(message)
}
