import { transcribeAudioViaOpenRouter } from '../../gateway/transcribeAudio'
import { mapConcurrent } from '../../http/mapConcurrent'
import { BufferingSession, type TranscriptionConfig, type TranscriptionDelta } from './BufferingSession'

/** Models take a request of some 20 MB at most. Ten minutes of sound are more than that. */
const LONGEST_PIECE_MS = 5 * 60_000
/** Each takes several times its size while it is sent. */
const PIECES_AT_ONCE = 4

/** The gateway takes recordings only, when they are over. */
export class OpenRouterBufferedSession extends BufferingSession {
  readonly #config: TranscriptionConfig
  readonly #apiKey: string

  constructor(config: TranscriptionConfig, apiKey: string, emit: (delta: TranscriptionDelta) => void) {
    super(emit)
    this.#config = config
    this.#apiKey = apiKey
  }

  async stop(): Promise<string> {
    if (!this.hasAudio()) return ''
    try {
      const { model } = this.#config
      if (!model) throw new Error('Choose an OpenRouter audio model before transcribing.')
      const text = await this.#transcribe(model)
      this.emit({ kind: 'final', text })
      return text
    } catch (error) {
      this.emit({ kind: 'error', text: reasonOf(error) })
      return ''
    }
  }

  /** When a part of a long discussion fails, the others stay, and its place says what is missing. */
  async #transcribe(model: string): Promise<string> {
    const pieces = await mapConcurrent(this.wavs(LONGEST_PIECE_MS), PIECES_AT_ONCE, async wav => {
      const audio = { model, audioBase64: wav().toString('base64'), format: 'wav' }
      const [piece] = await Promise.allSettled([transcribeAudioViaOpenRouter(this.#apiKey, audio)])
      return piece
    })
    const [first] = pieces
    if (first?.status === 'rejected' && pieces.every(({ status }) => status === 'rejected'))
      throw first.reason
    const texts = pieces.map(piece =>
      piece.status === 'fulfilled'
        ? piece.value.text
        : `[Some minutes are missing: ${reasonOf(piece.reason)}]`,
    )
    return texts.filter(Boolean).join(' ')
  }

  async abandon(): Promise<void> {}
}

function reasonOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'OpenRouter transcription failed.'
}
