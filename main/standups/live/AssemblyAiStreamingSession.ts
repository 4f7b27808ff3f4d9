/*
 * Speaks AssemblyAI's streaming protocol on behalf of StreamingSession, which owns the socket, the
 * collected text and the order of calls. Each message passes through `observeMessage`, which notes
 * usage and whether a turn is open, before `parseMessage` makes a delta of it. If a turn is still
 * open at the end, the base class doesn't count the live text as whole and has the recording
 * transcribed, unless it is silent.
 */
import { defaultAssemblyAiModelId } from '../../../shared/standups/transcription'
import type { TranscriptionSessionUsage } from '../../cloud/managedSpeech'
import { assemblyAiStreamingUrl } from '../../speech/addresses'
import { transcribeAssemblyAiClip } from '../../speech/assemblyAi'
import type { TranscriptionDelta } from './BufferingSession'
import { StreamingSession } from './StreamingSession'
import { shortText } from './shortText'

interface AssemblyAiMessage {
  type?: string
  id?: unknown
  error?: unknown
  transcript?: string
  end_of_turn?: boolean
  audio_duration_seconds?: unknown
  session_duration_seconds?: unknown
}

/** The model of a live session. AssemblyAI offers "universal-2" for recordings only. */
export function assemblyAiLiveModel(model: string | undefined): string {
  return !model || model === 'universal-2' ? defaultAssemblyAiModelId : model
}

export class AssemblyAiStreamingSession extends StreamingSession {
  /** The service has begun a sentence that it hasn't finished. */
  private isTurnOpen = false

  protected override get isMidSentence(): boolean {
    return this.isTurnOpen
  }

  /**
   * Runs inside the base constructor, before this class's own fields are initialized, so it may
   * rely on `options` but not on `isTurnOpen`.
   */
  protected url(): string {
    const { apiKey, config, managedOptions } = this.options
    const query = new URLSearchParams({
      sample_rate: '16000',
      encoding: 'pcm_s16le',
      speech_model: assemblyAiLiveModel(config.model),
      // Without this timeout, in seconds, a session that was left open is billed for up to three hours.
      inactivity_timeout: '30',
      ...(managedOptions?.authScheme === 'Query' && { token: apiKey }),
    })
    // Replacing only the prefix keeps encryption: "https" becomes "wss", and "http" becomes "ws".
    return `${assemblyAiStreamingUrl().replace(/^http/, 'ws')}/v3/ws?${query}`
  }

  protected headers(): Record<string, string> {
    const { apiKey, managedOptions } = this.options
    return managedOptions?.authScheme === 'Query' ? {} : { authorization: apiKey }
  }

  protected parseMessage(message: AssemblyAiMessage): TranscriptionDelta | undefined {
    const { type, error, transcript, end_of_turn } = message
    if (error) return { kind: 'error', text: String(error) }
    if (type !== 'Turn' || !transcript) return undefined
    return { kind: end_of_turn ? 'final' : 'partial', text: transcript }
  }

  protected observeMessage(message: AssemblyAiMessage): void {
    const { type, id, transcript, end_of_turn, audio_duration_seconds, session_duration_seconds } = message
    // An end of turn closes the turn even without words, while an empty message in mid-turn leaves
    // the flag as it was.
    if (type === 'Turn' && (transcript || end_of_turn)) this.isTurnOpen = !end_of_turn
    if (type === 'Begin') this.usage.providerRequestId = shortText(id)
    if (type !== 'Termination') return
    this.usage.providerAudioDurationMs = toMs(audio_duration_seconds)
    this.usage.providerSessionDurationMs = toMs(session_duration_seconds)
  }

  /** Counts a session as successful only if the service has reported its duration. */
  protected override managedCompletionStatus(): TranscriptionSessionUsage['status'] {
    return this.usage.providerSessionDurationMs === undefined ? 'unknown' : 'succeeded'
  }

  protected closing() {
    return { message: { type: 'Terminate' }, answer: 'Termination', timeoutMs: 2500 }
  }

  /**
   * Reached only without `managedOptions`. It passes the configured model unchanged, so
   * "universal-2" is used here although the live session replaced it.
   */
  protected batchFallback(wav: Buffer): Promise<{ text: string }> {
    const { apiKey, config } = this.options
    return transcribeAssemblyAiClip(apiKey, { audio: wav, model: config.model })
  }
}

/**
 * Turns 12.3456 into 12346. Negative, infinite or non-numeric values give undefined, but 0 stays 0
 * and so still counts as a reported duration.
 */
function toMs(seconds: unknown): number | undefined {
  return typeof seconds === 'number' && seconds >= 0 && Number.isFinite(seconds)
    ? Math.round(seconds * 1000)
    : undefined
}
