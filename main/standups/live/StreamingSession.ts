import type { TranscriptionSessionUsage } from '../../cloud/managedSpeech'
import type { TranscriptionConfig, TranscriptionDelta } from './BufferingSession'
import { PacedSocket } from './PacedSocket'
import { RecordedSession } from './RecordedSession'
import { isSilent } from './silence'

/** What a session needs that QuartzMill Cloud provides and pays for. */
export interface ManagedOptions {
  authScheme: 'Bearer' | 'Token' | 'Query'
  /** The longest recording that the cloud pays for. */
  maxDurationMs: number
  onComplete(usage: TranscriptionSessionUsage): Promise<void>
  batchFallback(wav: Buffer, durationMs: number): Promise<{ text: string }>
}

export interface StreamingOptions {
  config: TranscriptionConfig
  /** An API key, or the cloud's access token. */
  apiKey: string
  emit: (delta: TranscriptionDelta) => void
  managedOptions?: ManagedOptions
}

const LIMIT_REACHED = 'The managed live-transcription duration limit was reached.'

/** A session with a service that transcribes while somebody speaks. Each service's protocol has its own subclass. */
export abstract class StreamingSession extends RecordedSession {
  /** What the service has reported of the session so far. */
  protected usage: Partial<TranscriptionSessionUsage> = {}
  protected readonly options: StreamingOptions
  private readonly socket: PacedSocket
  private readonly finals: string[] = []
  /** The newest words, which the service may still change. */
  private unfinished = ''
  private readonly confirmed: Promise<void>
  private confirm = () => {}
  private isConfirmed = false
  private hasFailed = false
  /** Something was heard after the limit, which the live service wasn't sent. */
  private isCutOff = false
  private finished: Promise<boolean> | undefined
  private reported: Promise<void> | undefined

  constructor(options: StreamingOptions) {
    super(options.emit)
    this.options = options
    this.confirmed = new Promise(resolve => {
      this.confirm = resolve
    })
    this.socket = new PacedSocket(this.url(), this.headers(), text => this.handleMessage(text))
  }

  protected abstract url(): string
  protected abstract headers(): Record<string, string>
  protected abstract parseMessage(message: object): TranscriptionDelta | undefined
  protected abstract observeMessage(message: object): void
  /** The message that asks for the last words, the type of the answer to it, and how long to wait for the answer. */
  protected abstract closing(): { message: object; answer: string; timeoutMs: number }
  protected abstract batchFallback(wav: Buffer): Promise<{ text: string }>

  protected managedCompletionStatus(
    status: TranscriptionSessionUsage['status'],
  ): TranscriptionSessionUsage['status'] {
    return status
  }

  /** Whether the newest words are a guess that the service might still have changed. */
  protected get isMidSentence(): boolean {
    return false
  }

  override get disconnected(): Promise<unknown> | undefined {
    return this.finished
  }

  async stop(): Promise<string> {
    const isWhole = await this.finish()
    const text = this.finals.join(' ').trim()
    const heard = `${text} ${this.unfinished}`.trim()
    await this.completeManaged(text)
    if (text && this.isCutOff) return this.cutShort(heard, LIMIT_REACHED)
    // The recording is only transcribed if the service has missed something. Otherwise it would be paid for twice.
    if (isWhole || this.isSilent()) return text
    return this.transcribeRecording(heard)
  }

  async abandon(): Promise<void> {
    await this.finish()
    await this.completeManaged(this.finals.join(' ').trim())
  }

  protected override onPcm(frame: Buffer): void {
    const { maxDurationMs = Number.POSITIVE_INFINITY } = this.options.managedOptions ?? {}
    if (this.audioDurationMs() > maxDurationMs) {
      this.isCutOff ||= !isSilent([frame])
      this.emit({ kind: 'error', text: LIMIT_REACHED })
    } else {
      this.socket.sendSound(frame)
    }
  }

  /** Disconnects the service, which costs money for as long as it is connected. */
  protected override onFull(): void {
    void this.finish()
  }

  private handleMessage(text: string): void {
    const message = readJson(text)
    if (!message) return
    this.observeMessage(message)
    const delta = this.parseMessage(message)
    if (delta?.kind === 'final' && delta.text) this.finals.push(delta.text)
    if (delta?.kind === 'error') this.hasFailed = true
    else if (delta) this.unfinished = delta.kind === 'partial' ? delta.text : ''
    if (delta && (delta.text || delta.kind === 'error')) this.emit(delta)
    if (message.type !== this.closing().answer) return
    this.isConfirmed = true
    this.confirm()
  }

  /** Disconnects the service. Returns whether it has heard everything and sent all of its text. */
  private finish(): Promise<boolean> {
    this.finished ??= this.sayGoodbye()
    return this.finished
  }

  private async sayGoodbye(): Promise<boolean> {
    const { hasClosed } = this.socket
    const { message, timeoutMs } = this.closing()
    await this.socket.finish(message, this.confirmed, timeoutMs)
    const isComplete = this.isConfirmed && !this.isMidSentence
    return isComplete && !this.hasFailed && !this.isCutOff && !hasClosed && !this.socket.isBehind
  }

  protected transcribe(wav: Buffer): Promise<{ text: string }> {
    const { managedOptions } = this.options
    return managedOptions
      ? managedOptions.batchFallback(wav, this.audioDurationMs())
      : this.batchFallback(wav)
  }

  /** Reports the session's usage to the cloud, only once however often the session is stopped. */
  private completeManaged(text: string): Promise<void> {
    this.reported ??= this.report(text)
    return this.reported
  }

  private async report(text: string): Promise<void> {
    const { managedOptions } = this.options
    if (!managedOptions) return
    const wasUsed = text || this.usage.providerRequestId
    const status = !this.hasAudio() ? 'cancelled' : wasUsed ? 'succeeded' : 'unknown'
    const usage: TranscriptionSessionUsage = {
      ...this.usage,
      observedDurationMs: this.audioDurationMs(),
      status: this.managedCompletionStatus(status),
    }
    // The cloud also settles a session for which it gets no report.
    await managedOptions.onComplete(usage).catch(() => {})
  }
}

function readJson(text: string): Record<string, unknown> | undefined {
  try {
    return Object(JSON.parse(text))
  } catch {
    return undefined
  }
}
