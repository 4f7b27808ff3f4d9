import type { QuartzMillBridge } from '../../../shared/contract'
import type { TranscriptionDeltaEvent, TranscriptionProviderId } from '../../../shared/standups/transcription'
import { failureText } from '../../foundation/failureText'
import { int16ToBase64 } from './pcm'
import { type SystemAudioCapture, startSystemAudioCapture } from './startSystemAudioCapture'

export interface TurnOptions {
  provider: TranscriptionProviderId
  model?: string
  includeMic?: boolean
  /** The workspace whose key is used. Another workspace may be shown before everything is transcribed. */
  workspaceId?: string
  /** The session begins only once this has settled, for instance when the turn before has ended. */
  after?: Promise<unknown>
  /** Called after each try that couldn't transcribe all. Without this function there is only one. */
  onIncomplete?: (loss: TurnLoss) => void
}

/** A part of a turn that couldn't be transcribed. */
export interface TurnLoss {
  /** Why it couldn't. */
  trouble: string
  /** Returns the whole text of the turn. After the last try, the recording is deleted. Absent if none would help. */
  tryAgain?: (isLast: boolean) => Promise<string>
}

/** The pause before a session is asked for again that couldn't begin: a moment later it would fail once more. */
const RECOVERY_MS = 5000
const FAILED = 'Transcription failed.'

/** Called with the capture when that has begun or its sources have changed, and with each delta of the session. */
type TurnListener = (change: { capture?: SystemAudioCapture; delta?: TranscriptionDeltaEvent }) => void

/**
 * Records and transcribes one turn. Recording begins at once. What is recorded before the session has begun is sent to
 * it afterwards, even if the turn has ended by then.
 */
export class TranscribedTurn {
  /** Settles once the turn is being recorded and its session has begun. */
  readonly begun: Promise<void>
  /** Settles when the session was asked to end. The next one may begin then, although this one's text takes longer. */
  readonly ended: Promise<void>
  private end = () => {}
  private readonly options: TurnOptions
  private readonly listener: TurnListener
  private readonly bridge: QuartzMillBridge
  private readonly captured: Promise<SystemAudioCapture>
  private readonly finals: string[] = []
  private held: string[] = []
  private sessionId: string | undefined
  private failure: string | undefined
  /** No session could begin even after the turn had ended. */
  private isRefused = false
  private unsubscribe: (() => void) | undefined
  private stopped: Promise<string> | undefined

  constructor(options: TurnOptions, listener: TurnListener) {
    this.options = options
    this.listener = listener
    const { workspaceId } = options
    this.bridge = workspaceId ? window.quartzMill.inWorkspace(workspaceId) : window.quartzMill
    this.ended = new Promise(resolve => {
      this.end = resolve
    })
    this.captured = this.capture()
    this.begun = this.begin()
    // A failure isn't lost: stopping the turn tries again and fails as well.
    this.begun.catch(() => {})
  }

  get text(): string {
    return this.finals.join(' ').trim()
  }

  /** Ends the recording and returns the text. Fails if there is none because something went wrong. */
  stop(): Promise<string> {
    this.stopped ??= this.endAndTranscribe().finally(this.end)
    return this.stopped
  }

  private async capture(): Promise<SystemAudioCapture> {
    const capture = await startSystemAudioCapture({ includeMic: this.options.includeMic })
    if (this.stopped) {
      void capture.stop()
      return capture
    }
    capture.onPcmFrame(frame => this.send(int16ToBase64(frame)))
    capture.onSourceChange(() => this.listener({ capture }))
    this.listener({ capture })
    return capture
  }

  private async begin(): Promise<void> {
    await this.captured
    await this.options.after?.catch(() => {})
    await this.openSession()
  }

  private async openSession(): Promise<string> {
    this.unsubscribe ??= this.bridge.onTranscriptionDelta(delta => this.hear(delta))
    if (this.sessionId !== undefined) return this.sessionId
    const { provider, model } = this.options
    this.sessionId = await this.bridge.startTranscription({ provider, model })
    for (const frame of this.held) this.send(frame)
    this.held = []
    return this.sessionId
  }

  private send(frame: string): void {
    if (this.sessionId === undefined) this.held.push(frame)
    // A frame that fails is lost, and the next one is sent all the same.
    else this.bridge.sendTranscriptionChunk(this.sessionId, frame).catch(() => {})
  }

  private hear(delta: TranscriptionDeltaEvent): void {
    if (delta.sessionId !== this.sessionId) return
    if (delta.kind === 'error') this.failure = delta.text
    if (this.stopped) return
    if (delta.kind === 'final') this.finals.push(delta.text)
    this.listener({ delta })
  }

  private async endAndTranscribe(): Promise<string> {
    const capture = await this.captured.catch(error => {
      this.lose(failureText(error, FAILED))
      throw error
    })
    await capture.stop()
    // If the session couldn't begin, it is asked for once more: the whole turn is recorded.
    await this.begun.catch(() => {})
    return this.transcribe(this.options.onIncomplete === undefined)
  }

  private async transcribe(isLast: boolean): Promise<string> {
    try {
      const sessionId = await this.openSession()
      // Stopping makes up for what went wrong during the turn, or reports it again.
      this.failure = undefined
      const stopping = this.bridge.stopTranscription(sessionId, !isLast)
      this.end()
      const { text, trouble, canTryAgain } = await stopping
      if (trouble !== undefined) this.lose(trouble, canTryAgain)
      if (text || this.text || !this.failure) return text || this.text
    } catch (error) {
      // The back end begins a session even if the service is out of reach. Any other failure is tried once more only.
      this.lose(failureText(error, FAILED), !isLast && !this.isRefused)
      this.isRefused = true
      throw error
    } finally {
      this.unsubscribe?.()
      this.unsubscribe = undefined
    }
    // The session has ended without any text, because something went wrong during the turn.
    throw new Error(this.failure)
  }

  private lose(trouble: string, canTryAgain = false): void {
    const tryAgain = canTryAgain ? (isLast: boolean) => this.tryAgain(isLast) : undefined
    this.options.onIncomplete?.({ trouble, tryAgain })
  }

  private async tryAgain(isLast: boolean): Promise<string> {
    // For a session that has begun, the back end makes the pause.
    if (this.sessionId === undefined) await new Promise(resolve => setTimeout(resolve, RECOVERY_MS))
    return this.transcribe(isLast)
  }
}
