import type { TranscriptionProviderId } from '../../../shared/standups/transcription'

/** A participant's turn to speak, or the discussion of the parking lot. */
export interface MeetingTurn {
  key: string
  kind: 'participant' | 'parking_lot'
  memberId?: string
  displayName: string
}

/** What was said in one turn. People may go back to a turn, which then gets another take. */
export interface LiveTranscriptSegment extends MeetingTurn {
  startedAt: string
  /** The text of each take. */
  takes: readonly string[]
  /** Words that may still change. */
  partial: string
  active: boolean
  /** Absent while the turn goes on. */
  endedAt?: string
  savedAt?: string
  error?: string
}

type Segments = readonly LiveTranscriptSegment[]

/** Makes this turn the active one. If it has a segment already, that keeps its place and gets another take. */
export function upsertTranscriptSegment(segments: Segments, turn: MeetingTurn, startedAt: string): Segments {
  const others = segments.map(segment => ({ ...segment, active: false }))
  if (!segments.some(({ key }) => key === turn.key))
    return [...others, { ...turn, startedAt, takes: [''], partial: '', active: true }]
  return others.map(segment =>
    segment.key === turn.key
      ? { ...segment, takes: [...segment.takes, ''], active: true, endedAt: undefined, error: undefined }
      : segment,
  )
}

export function markTranscriptSegment(
  segments: Segments,
  key: string,
  patch: Partial<LiveTranscriptSegment>,
): Segments {
  return segments.map(segment => (segment.key === key ? { ...segment, ...patch } : segment))
}

export function segmentDisplayText({ takes, partial }: LiveTranscriptSegment): string {
  return joinTexts([...takes, partial])
}

/** Says whose words the finished transcript lacks and why, if any. */
export function describeLosses(segments: Segments): string | undefined {
  const lost = segments.filter(({ error }) => error)
  const names = lost.map(({ displayName }) => displayName).join(', ')
  return lost.length > 0 ? `The transcript is incomplete (${names}). ${lost.at(-1)!.error}` : undefined
}

export function joinTexts(texts: readonly string[]): string {
  return texts.filter(Boolean).join(' ').trim()
}

const PROVIDERS = { assemblyai: 'AssemblyAI', deepgram: 'Deepgram', openrouter: 'OpenRouter' }

export function providerLabel(provider: TranscriptionProviderId): string {
  return PROVIDERS[provider]
}
