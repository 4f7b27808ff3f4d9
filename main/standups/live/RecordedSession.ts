import { BufferingSession } from './BufferingSession'
import { isWorthAnotherTry } from './isWorthAnotherTry'

/** Hands the whole recording to a service that takes it in one piece. */
export abstract class RecordedSession extends BufferingSession {
  /** Why that went wrong, the last time that it was tried. */
  private lastFailure: unknown
  private lastTrouble: string | undefined

  protected abstract transcribe(wav: Buffer): Promise<{ text: string }>

  get trouble(): string | undefined {
    return this.lastTrouble
  }

  /** What was written down while somebody spoke stays when this fails or hears nothing. */
  protected async transcribeRecording(streamed = ''): Promise<string> {
    try {
      const { text } = await this.transcribe(this.wav())
      this.lastTrouble = undefined
      if (text) this.emit({ kind: 'final', text })
      return text || streamed
    } catch (error) {
      const reason = (error instanceof Error && error.message) || 'Transcription failed.'
      this.lastTrouble = isWorthAnotherTry(error, this.lastFailure) ? reason : undefined
      this.lastFailure = error
      if (!streamed) this.emit({ kind: 'error', text: reason })
      return streamed
    }
  }
}
