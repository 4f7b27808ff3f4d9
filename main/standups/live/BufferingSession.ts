import { pcmChunksToWav } from '../../../shared/pcmChunksToWav'
import type { TranscriptionDeltaEvent, TranscriptionProviderId } from '../../../shared/transcription'
import { cutAtPauses } from './cutAtPauses'

const SAMPLE_RATE = 16_000
const BYTES_A_MS = (SAMPLE_RATE * 2) / 1000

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

/** Keeps all that it hears, so that the whole recording can be transcribed in the end. */
export abstract class BufferingSession {
  readonly #chunks: Buffer[] = []
  #bytes = 0

  pushPcm(frame: Uint8Array): void {
    const chunk = Buffer.from(frame)
    this.#chunks.push(chunk)
    this.#bytes += chunk.length
    this.onPcm(chunk)
  }

  /** Ends the session and gives its text. Never fails: what went wrong is told as a delta. */
  abstract stop(): Promise<string>

  /** Ends a session whose text nobody will read. */
  abstract abandon(): Promise<void>

  protected onPcm(_frame: Buffer): void {}

  protected wav(): Buffer {
    return toWav(this.#chunks)
  }

  /** For a service that doesn't take long recordings. */
  protected wavs(longestMs: number): Buffer[] {
    return cutAtPauses(this.#chunks, longestMs * BYTES_A_MS).map(toWav)
  }

  protected hasAudio(): boolean {
    return this.#bytes > 0
  }

  protected audioDurationMs(): number {
    return durationMs(this.#bytes)
  }
}
