import { transcribeAudioViaOpenRouter } from '../../gateway/transcribeAudio'
import { mapConcurrent } from '../../http/mapConcurrent'
import { BufferingSession, type TranscriptionConfig, type TranscriptionDelta } from './BufferingSession'
import { isWorthAnotherTry } from './isWorthAnotherTry'

/** Models take requests of up to some 20 MB, and ten minutes of sound are more than that. */
const LONGEST_PIECE_MS = 5 * 60_000
/** More at once would need much memory, several times each piece's size, and would only share the same connection. */
const PIECES_AT_ONCE = 2

interface Piece {
  wav: () => Buffer
  text?: string
  /** Why the last try brought no text or only a part of it. */
  failure?: unknown
  /** The piece is still to be transcribed, for the first time or once more. */
  isOpen: boolean
}

/** Records the whole turn and has it transcribed in the end, since OpenRouter's models can't listen live. */
export class OpenRouterBufferedSession extends BufferingSession {
  private readonly config: TranscriptionConfig
  private readonly apiKey: string
  private pieces: Piece[] | undefined

  constructor(config: TranscriptionConfig, apiKey: string, emit: (delta: TranscriptionDelta) => void) {
    super(emit)
    this.config = config
    this.apiKey = apiKey
  }

  async stop(): Promise<string> {
    if (!this.hasAudio()) return ''
    try {
      const { model } = this.config
      if (!model) throw new Error('Choose an OpenRouter audio model before transcribing.')
      const text = await this.transcribe(model)
      this.emit({ kind: 'final', text })
      return text
    } catch (error) {
      this.trouble = reasonOf(error)
      this.emit({ kind: 'error', text: this.trouble })
      return ''
    }
  }

  /** Returns the text of all pieces. Where a piece of a long recording has failed, it says that some is missing. */
  private async transcribe(model: string): Promise<string> {
    this.pieces ??= this.wavs(LONGEST_PIECE_MS).map(wav => ({ wav, isOpen: true }))
    const pieces = this.pieces
    await mapConcurrent(
      pieces.filter(({ isOpen }) => isOpen),
      PIECES_AT_ONCE,
      piece => this.transcribePiece(piece, model),
    )
    const incomplete = pieces.find(({ failure }) => failure !== undefined)
    this.trouble = incomplete && reasonOf(incomplete.failure)
    this.canTryAgain = pieces.some(({ isOpen }) => isOpen)
    const [first] = pieces
    if (first && pieces.every(({ text }) => text === undefined)) throw first.failure
    const texts = pieces.map(
      ({ text, failure }) => text ?? `[Some minutes are missing: ${reasonOf(failure)}]`,
    )
    return texts.filter(Boolean).join(' ')
  }

  /** Never fails. The text of an earlier try stays until there is a better one. */
  private async transcribePiece(piece: Piece, model: string): Promise<void> {
    const earlierFailure = piece.failure
    try {
      const audio = { model, audioBase64: piece.wav().toString('base64'), format: 'wav' }
      const { text, trouble } = await transcribeAudioViaOpenRouter(this.apiKey, audio)
      if (!trouble || text.length > (piece.text?.length ?? 0)) piece.text = text
      piece.failure = trouble
    } catch (failure) {
      piece.failure = failure
    }
    piece.isOpen = piece.failure !== undefined && isWorthAnotherTry(piece.failure, earlierFailure)
  }

  async abandon(): Promise<void> {}
}

function reasonOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'OpenRouter transcription failed.'
}
