import { transcribeAudioViaOpenRouter } from '../../assistant/gateway/transcribeAudio'
import { BufferingSession, type TranscriptionConfig, type TranscriptionDelta } from './BufferingSession'

/** The gateway takes whole recordings only. */
export class OpenRouterBufferedSession extends BufferingSession {
  readonly #config: TranscriptionConfig
  readonly #apiKey: string
  readonly #emit: (delta: TranscriptionDelta) => void

  constructor(config: TranscriptionConfig, apiKey: string, emit: (delta: TranscriptionDelta) => void) {
    super()
    this.#config = config
    this.#apiKey = apiKey
    this.#emit = emit
  }

  async stop(): Promise<string> {
    if (!this.hasAudio()) return ''
    try {
      const { model } = this.#config
      if (!model) throw new Error('Choose an OpenRouter audio model before transcribing.')
      const audio = { model, audioBase64: this.wav().toString('base64'), format: 'wav' }
      const { text } = await transcribeAudioViaOpenRouter(this.#apiKey, audio)
      this.#emit({ kind: 'final', text })
      return text
    } catch (error) {
      const text = (error instanceof Error && error.message) || 'OpenRouter transcription failed.'
      this.#emit({ kind: 'error', text })
      return ''
    }
  }

  async abandon(): Promise<void> {}
}
