import type { TranscriptionDelta } from './BufferingSession'
import { RecordedSession } from './RecordedSession'

interface DeafOptions {
  emit: (delta: TranscriptionDelta) => void
  /** Why the live service can't be reached. */
  reason: string
  transcribe: (wav: Buffer, durationMs: number) => Promise<{ text: string }>
}

/** Stands in for a live session that couldn't begin. It records, and has the recording transcribed in the end. */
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

  /** Emits the reason with the first frame: only then does the page know the session's id, and takes its deltas. */
  protected override onPcm(): void {
    if (!this.hasTold) this.emit({ kind: 'error', text: this.options.reason })
    this.hasTold = true
  }
}
