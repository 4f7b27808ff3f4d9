import type { QuartzMillBridge } from '../../../shared/contract'
import type { TranscriptionDeltaEvent, TranscriptionProviderId } from '../../../shared/standups/transcription'
import { failureText } from '../../foundation/failureText'
import { int16ToBase64 } from './pcm'
import { type SystemAudioCapture, startSystemAudioCapture } from './startSystemAudioCapture'

export interface TurnOptions {
  provider: TranscriptionProviderId
  model?: string
  includeMic?: boolean
  /** Whose key is used, also for what is left to transcribe when another workspace is shown. */
  workspaceId?: string
  /** What has to be over before the session begins, such as the end of the turn before. */
  after?: Promise<unknown>
  /** Takes what could not be transcribed, each time that a try may still bring it. Without it, that is given up. */
  onIncomplete?: (loss: TurnLoss) => void
}

/** Words of a turn that are recorded, but not written down yet. */
export interface TurnLoss {
  /** What was in the way. */
  trouble: string
  /** Gives the whole text of the turn. The last try lets the recording go. */
  tryAgain: (isLast: boolean) => Promise<string>
}

/** What could not begin a moment ago is still likely to fail. */
const RECOVERY_MS = 5000
const FAILED = 'Transcription failed.'

/** Each time with one of the two; the capture also when what it hears has changed. */
type TurnListener = (change: { capture?: SystemAudioCapture; delta?: TranscriptionDeltaEvent }) => void

/**
 * What is said from one moment to another. It is heard from the start; what the session isn't there for yet is kept
 * for it, even when the turn has ended by then.
 */
export class TranscribedTurn {
  /** Settles once the turn is heard and its session has begun. */
  readonly begun: Promise<void>
  /** Settles when the session is asked to end, after which another may be asked for. Its text takes longer. */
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
  /** No session could begin when the turn had ended. */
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
    // Whoever stops the turn is told as well.
    this.begun.catch(() => {})
  }

  get text(): string {
    return this.finals.join(' ').trim()
  }

  /** Nobody is heard from now on. The text follows; without any, what went wrong is a failure. */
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
    // The next one is sent in any case.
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
    const capture = await this.captured
    await capture.stop()
    // A session that could not begin is asked for once more: everything was heard.
    await this.begun.catch(() => {})
    return this.transcribe(this.options.onIncomplete)
  }

  private async transcribe(onIncomplete: TurnOptions['onIncomplete']): Promise<string> {
    const lose = (trouble: string) => onIncomplete?.({ trouble, tryAgain: isLast => this.tryAgain(isLast) })
    try {
      const sessionId = await this.openSession()
      // What went wrong meanwhile is made up for now, or told again.
      this.failure = undefined
      const stopping = this.bridge.stopTranscription(sessionId, onIncomplete !== undefined)
      this.end()
      const { text, trouble } = await stopping
      if (trouble !== undefined) lose(trouble)
      if (text || this.text || !this.failure) return text || this.text
    } catch (error) {
      // Where a service is only away, the back end begins a session all the same. Anything else is tried once more.
      if (!this.isRefused) lose(failureText(error, FAILED))
      this.isRefused = true
      throw error
    } finally {
      this.unsubscribe?.()
      this.unsubscribe = undefined
    }
    throw new Error(this.failure)
  }

  private async tryAgain(isLast: boolean): Promise<string> {
    // The back end gives its sessions a rest by itself.
    if (this.sessionId === undefined) await new Promise(resolve => setTimeout(resolve, RECOVERY_MS))
    return this.transcribe(isLast ? undefined : this.options.onIncomplete)
  }
}
