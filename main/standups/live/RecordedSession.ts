import { BufferingSession } from './BufferingSession'
import { isWorthAnotherTry } from './isWorthAnotherTry'

/** A session whose whole recording can be transcribed in one request. */
export abstract class RecordedSession extends BufferingSession {
  /** Why the last such request failed. */
  private lastFailure: unknown
  private lastTrouble: string | undefined

  protected abstract transcribe(wav: Buffer): Promise<{ text: string }>

  get trouble(): string | undefined {
    return this.lastTrouble
  }

  /** Returns the recording's text, or the `streamed` one if the request fails or finds no words. */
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
