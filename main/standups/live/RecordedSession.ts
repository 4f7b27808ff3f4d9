import { BufferingSession } from './BufferingSession'
import { isWorthAnotherTry } from './isWorthAnotherTry'

/** A session whose whole recording can be transcribed in one request. */
export abstract class RecordedSession extends BufferingSession {
  /** Why the last such request failed. */
  private lastFailure: unknown

  protected abstract transcribe(wav: Buffer): Promise<{ text: string }>

  /** Returns the recording's text, or the `streamed` one if the request fails or finds no words. */
  protected async transcribeRecording(streamed = ''): Promise<string> {
    try {
      const { text } = await this.transcribe(this.wav())
      this.trouble = undefined
      this.canTryAgain = false
      if (text) this.emit({ kind: 'final', text })
      return text || streamed
    } catch (error) {
      const reason = (error instanceof Error && error.message) || 'Transcription failed.'
      this.canTryAgain = isWorthAnotherTry(error, this.lastFailure)
      this.lastFailure = error
      this.emit({ kind: 'error', text: reason })
      return this.cutShort(streamed, reason)
    }
  }

  /** Notes why the rest of a text may be missing, and says so at its end if there is any text. */
  protected cutShort(text: string, reason: string): string {
    this.trouble = reason
    return text && `${text} [The rest may be missing: ${reason}]`
  }
}
