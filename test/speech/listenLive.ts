/*
 * Plays the live side of Deepgram and AssemblyAI on an open socket. Each binary message goes to a
 * Listener, which gathers the samples of the current turn, reads the words in them and tells when
 * silence has ended the turn. The two functions wrap that in the messages of their service, and
 * differ in how they treat sound that comes too fast: Deepgram's answers late at the end,
 * AssemblyAI's refuses.
 */
import type { WebSocket } from 'ws'
import type { AskedRequest, SpeechServices } from './speechServices'
import { hearTones } from './tones'

/** How many times as fast as it was spoken a service takes sound, once the head start is used up. */
const FASTEST = 1.3
const HEAD_START_MS = 1000
/** A sample has two bytes, and a millisecond sixteen samples. */
const BYTES_PER_MS = 32
/**
 * Longer than the pause of about 100 ms that speakTones leaves after a word, so words spoken in a
 * row stay in one turn.
 */
const TURN_ENDS_MS = 300

/** What somebody says into a socket: bytes of 16-bit samples, one channel, 16,000 a second. */
class Listener {
  private readonly startedAt = performance.now()
  private turn = new Int16Array()
  heardMs = 0

  get elapsedMs(): number {
    return performance.now() - this.startedAt
  }

  /**
   * After 10 seconds, 10,000 * 1.3 + 1000 = 14,000 ms of sound may have come.
   */
  get isTooFast(): boolean {
    return this.heardMs > this.elapsedMs * FASTEST + HEAD_START_MS
  }

  /**
   * Reads the whole turn anew with each frame, so a word split between frames is still found, and
   * the text is everything said in the turn so far. A turn of mere silence is dropped as well, but
   * never reported as final.
   */
  hear(frame: Buffer): { text: string; isFinal: boolean } {
    this.heardMs += frame.length / BYTES_PER_MS
    // The copy gives the samples a buffer of their own that starts at offset 0, as a Buffer may be
    // a view into a larger one. The frame needs an even number of bytes, or the constructor
    // throws.
    const samples = new Int16Array(Uint8Array.from(frame).buffer)
    this.turn = Int16Array.from([...this.turn, ...samples])
    const { heard, silentMs } = hearTones(this.turn)
    const isOver = silentMs >= TURN_ENDS_MS
    if (isOver) this.turn = new Int16Array()
    return { text: heard.join(' '), isFinal: isOver && heard.length > 0 }
  }

  lastWords(): string {
    return hearTones(this.turn).heard.join(' ')
  }
}

export function listenAsDeepgram(services: SpeechServices, socket: WebSocket): void {
  const listener = new Listener()
  const send = (message: object) => socket.send(JSON.stringify(message))
  const say = (transcript: string, is_final: boolean) =>
    send({
      type: 'Results',
      is_final,
      channel: { alternatives: [{ transcript, confidence: 1, words: [] }] },
      metadata: { request_id: 'live-1' },
    })
  const giveUp = () => socket.close(1011, 'Deepgram did not receive audio data within the timeout window.')
  // Every message starts the wait anew, whether it is sound or text.
  let patience = setTimeout(giveUp, services.patienceMs)
  socket.on('close', () => clearTimeout(patience))
  socket.on('message', (data: Buffer, isBinary) => {
    clearTimeout(patience)
    patience = setTimeout(giveUp, services.patienceMs)
    if (isBinary) {
      const { text, isFinal } = listener.hear(data)
      say(text, isFinal)
      return
    }
    if (JSON.parse(data.toString()).type !== 'CloseStream') return
    // What came too fast is still being worked on.
    const behindMs = Math.max(0, listener.heardMs - listener.elapsedMs * FASTEST - HEAD_START_MS)
    // With 5000 ms heard after 1000 ms, the delay is 5000 - 1300 - 1000 = 2700 ms.
    setTimeout(() => {
      say(listener.lastWords(), true)
      send({ type: 'Metadata', request_id: 'live-1', duration: listener.heardMs / 1000, channels: 1 })
      socket.close(1000)
    }, behindMs)
  })
}

export function listenAsAssemblyAi(
  services: SpeechServices,
  { headers, query }: AskedRequest,
  socket: WebSocket,
): void {
  const listener = new Listener()
  const send = (message: object) => socket.send(JSON.stringify(message))
  const refuse = (code: number, error: string) => {
    send({ type: 'Error', error_code: code, error })
    socket.close(code, error)
  }
  const { apiKey } = services
  const model = query.speech_model
  if (headers.authorization !== apiKey && query.token !== apiKey)
    refuse(1008, 'Unauthorized Connection: Missing Authorization header')
  else if (model !== 'universal-3-5-pro') refuse(3006, `Invalid speech_model: ${model}`)
  else send({ type: 'Begin', id: 'session-1', expires_at: 0 })
  // Goes up only after a finished turn, so the guesses at one turn share its number.
  let turn_order = 0
  const say = (transcript: string, end_of_turn: boolean) => {
    send({ type: 'Turn', turn_order, transcript, end_of_turn, turn_is_formatted: end_of_turn, words: [] })
    if (end_of_turn) turn_order += 1
  }
  socket.on('message', (data: Buffer, isBinary) => {
    if (!isBinary) {
      if (JSON.parse(data.toString()).type !== 'Terminate') return
      const last = listener.lastWords()
      if (last) say(last, !services.leavesLastOpen)
      const audio_duration_seconds = listener.heardMs / 1000
      const session_duration_seconds = listener.elapsedMs / 1000
      send({ type: 'Termination', audio_duration_seconds, session_duration_seconds })
      socket.close(1000)
      return
    }
    const ms = data.length / BYTES_PER_MS
    // Comes before the checks, because isTooFast has to count this frame too. At 32 bytes a
    // millisecond, 1600 bytes are the 50 ms that just pass.
    const { text, isFinal } = listener.hear(data)
    if (ms < 50 || ms > 1000)
      refuse(3007, `Input duration violation: ${ms} ms. Expected between 50 and 1000 ms`)
    else if (listener.isTooFast) refuse(3007, 'Audio transmission rate exceeded')
    else if (text) say(text, isFinal)
  })
}
