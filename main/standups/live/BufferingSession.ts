import { pcmChunksToWav } from '../../../shared/standups/pcmChunksToWav'
import type { TranscriptionDeltaEvent, TranscriptionProviderId } from '../../../shared/standups/transcription'
import { cutAtPauses } from './cutAtPauses'
import { isSilent } from './silence'

const SAMPLE_RATE = 16_000
const BYTES_A_MS = (SAMPLE_RATE * 2) / 1000

/** Some 115 MB. A meeting that nobody ends would fill the memory, and cost as long as it is heard. */
const LONGEST_RECORDING_MS = 60 * 60_000
const IS_FULL = 'The transcript of this turn ends here: it is an hour long.'

export interface TranscriptionConfig {
  provider: TranscriptionProviderId
  model?: string
}

export type TranscriptionDelta = Omit<TranscriptionDeltaEvent, 'sessionId'>

/** How long a piece of 16-bit samples lasts, one channel, 16,000 a second. */
export function durationMs(bytes: number): number {
  return Math.round(bytes / BYTES_A_MS)
}

function toWav(chunks: readonly Buffer[]): Buffer {
  return Buffer.from(pcmChunksToWav(chunks, SAMPLE_RATE).buffer)
}

/** Keeps all that it hears, up to an hour, so that the whole recording can be transcribed in the end. */
export abstract class BufferingSession {
  protected readonly emit: (delta: TranscriptionDelta) => void
  private readonly chunks: Buffer[] = []
  private bytes = 0
  private isFull = false

  constructor(emit: (delta: TranscriptionDelta) => void) {
    this.emit = emit
  }

  pushPcm(frame: Uint8Array): void {
    if (this.isFull) return
    if (durationMs(this.bytes + frame.length) > LONGEST_RECORDING_MS) {
      this.isFull = true
      this.emit({ kind: 'error', text: IS_FULL })
      this.onFull()
      return
    }
    const chunk = Buffer.from(frame)
    this.chunks.push(chunk)
    this.bytes += chunk.length
    this.onPcm(chunk)
  }

  /**
   * Ends the session and gives its text. Never fails: what went wrong is told as a delta. Called again, it tries once
   * more what is missing.
   */
  abstract stop(): Promise<string>

  /** After a stop: why words are missing that another one may bring. */
  abstract readonly trouble: string | undefined

  /** Settles when the service listens no longer; undefined while nobody has ended the session. */
  get disconnected(): Promise<unknown> | undefined {
    return undefined
  }

  /** Ends a session whose text nobody will read. */
  abstract abandon(): Promise<void>

  protected onPcm(_frame: Buffer): void {}

  /** Nothing more is heard, though the session hasn't been stopped. */
  protected onFull(): void {}

  protected wav(): Buffer {
    return toWav(this.chunks)
  }

  /**
   * For a service that doesn't take long recordings: all pieces in which anything can be heard. Each is put together
   * when it is asked for.
   */
  protected wavs(longestMs: number): (() => Buffer)[] {
    return cutAtPauses(this.chunks, longestMs * BYTES_A_MS)
      .filter(frames => !isSilent(frames))
      .map(frames => () => toWav(frames))
  }

  protected isSilent(): boolean {
    return isSilent(this.chunks)
  }

  protected hasAudio(): boolean {
    return this.bytes > 0
  }

  protected audioDurationMs(): number {
    return durationMs(this.bytes)
  }
}
