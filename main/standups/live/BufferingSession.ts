import { pcmChunksToWav } from '../../../shared/standups/pcmChunksToWav'
import type { TranscriptionDeltaEvent, TranscriptionProviderId } from '../../../shared/standups/transcription'
import { cutAtPauses } from './cutAtPauses'
import { isSilent } from './silence'

const SAMPLE_RATE = 16_000
const BYTES_A_MS = (SAMPLE_RATE * 2) / 1000

/** An hour of sound takes 115 MB. Without a limit, a meeting that nobody ends would fill the memory and cost money. */
const LONGEST_RECORDING_MS = 60 * 60_000
const IS_FULL = 'The transcript of this turn ends here: it is an hour long.'

export interface TranscriptionConfig {
  provider: TranscriptionProviderId
  model?: string
}

export type TranscriptionDelta = Omit<TranscriptionDeltaEvent, 'sessionId'>

/** The duration of so many bytes of sound, with 16,000 samples of 16 bits a second. */
export function durationMs(bytes: number): number {
  return Math.round(bytes / BYTES_A_MS)
}

function toWav(chunks: readonly Buffer[]): Buffer {
  return Buffer.from(pcmChunksToWav(chunks, SAMPLE_RATE).buffer)
}

/** A live session that keeps its sound, up to an hour, so that the whole recording can be transcribed in the end. */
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
   * Ends the session and returns its text. Never fails: a failure is emitted as a delta. Called again, it tries once
   * more to transcribe what is missing.
   */
  abstract stop(): Promise<string>

  /** Set by `stop` if words are missing: the reason why they are. */
  trouble: string | undefined
  /** Set by `stop`: whether another `stop` may bring the missing words. */
  canTryAgain = false

  /** Settles when the service is disconnected. Undefined while the session goes on. */
  get disconnected(): Promise<unknown> | undefined {
    return undefined
  }

  /** Ends a session whose text nobody will read. */
  abstract abandon(): Promise<void>

  /** Called with each frame that was kept. */
  protected onPcm(_frame: Buffer): void {}

  /** Called when the recording has reached its limit. Frames that come afterwards are dropped. */
  protected onFull(): void {}

  protected wav(): Buffer {
    return toWav(this.chunks)
  }

  /**
   * The recording in pieces, for a service that doesn't take long ones. Silent pieces are left out. Each piece is put
   * together only when its function is called, since all at once would take much memory.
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
