import type { TranscriptionDelta } from './BufferingSession'
import { RecordedSession } from './RecordedSession'

interface DeafOptions {
  emit: (delta: TranscriptionDelta) => void
  /** Why nobody listens live. */
  reason: string
  transcribe: (wav: Buffer, durationMs: number) => Promise<{ text: string }>
}

/** For a live service that can't be reached when somebody begins to speak: it gets the recording in the end. */
export class DeafSession extends RecordedSession {
  private readonly options: DeafOptions
  private hasTold = false

  constructor(options: DeafOptions) {
    super(options.emit)
    this.options = options
  }

  async stop(): Promise<string> {
    return this.isSilent() ? '' : this.transcribeRecording()
  }

  async abandon(): Promise<void> {}

  protected transcribe(wav: Buffer): Promise<{ text: string }> {
    return this.options.transcribe(wav, this.audioDurationMs())
  }

  /** Whoever sends sound knows the session, and can be told. */
  protected override onPcm(): void {
    if (!this.hasTold) this.emit({ kind: 'error', text: this.options.reason })
    this.hasTold = true
  }
}
