/*
 * Defines the messages for turning speech into text and for keeping the result. A clip is sent
 * whole in one request. Live speech takes several: starting yields a session id, which each chunk
 * and the stop must carry, while pushed events with a session id bring text as it is recognised.
 * The remaining requests save and read transcripts, notes and recordings through the schemas of
 * `transcripts`.
 */
import { z } from 'zod'
import { noInput } from '../noInput'
import { noReply } from '../noReply'
import { checked, pushedEvent, request } from '../request'
import {
  standupNotesInputSchema,
  standupNotesResultSchema,
  standupTranscriptSchema,
  transcriptAudioGetInputSchema,
  transcriptAudioResultSchema,
  transcriptRecordingsClearResultSchema,
  transcriptRecordingsStatsSchema,
  transcriptSegmentSaveInputSchema,
  transcriptsForRunListInputSchema,
} from './transcripts'

/** In the order in which the page offers them. */
export const transcriptionProviderIds = ['deepgram', 'assemblyai', 'openrouter'] as const
export const defaultDeepgramModelId = 'nova-3'
export const defaultAssemblyAiModelId = 'universal-3-5-pro'

/**
 * Built from the constant tuple, so an id added there widens this enum, its type and the inputs
 * below that name a provider.
 */
export const transcriptionProviderIdSchema = z.enum(transcriptionProviderIds)
export type TranscriptionProviderId = z.output<typeof transcriptionProviderIdSchema>

export const transcriptionModelSchema = z.object({ id: z.string(), name: z.string() })
export type TranscriptionModel = z.output<typeof transcriptionModelSchema>

export const transcriptionListModelsInputSchema = z.object({ provider: transcriptionProviderIdSchema })

/**
 * The whole clip travels as base64 text, which takes four characters for three bytes: 3,000 bytes
 * become 4,000 characters. A stated duration must be whole milliseconds, at most 600,000, which is
 * ten minutes. A fraction such as 1500.5 is refused, so a measured length needs rounding first.
 */
export const transcribeClipInputSchema = z.object({
  provider: transcriptionProviderIdSchema,
  model: z.string().trim().min(1).optional(),
  audioBase64: z.string().min(1),
  mimeType: z.string().trim().min(1),
  /** The cloud's speech services ask for it. */
  durationMs: z.int().min(1).max(600_000).optional(),
})

export const transcribeClipResultSchema = z.object({ text: z.string() })

/**
 * The model may be left out, but a blank one is refused, because trimming leaves an empty string.
 */
export const transcriptionStartInputSchema = z.object({
  provider: transcriptionProviderIdSchema,
  model: z.string().trim().min(1).optional(),
})

export const transcriptionStartResultSchema = z.object({ sessionId: z.string() })

/** One frame of raw PCM: signed 16-bit little-endian samples, one channel, 16,000 a second. */
export const transcriptionChunkInputSchema = z.object({
  sessionId: z.string().min(1),
  audioBase64: z.string().min(1),
})

export const transcriptionStopInputSchema = z.object({
  sessionId: z.string().min(1),
  /** Keeps the recording of what could not be transcribed for another stop, which tries that again. */
  keepsIncomplete: z.boolean().optional(),
})

/**
 * `text` is required even when `trouble` is set, so the words that were understood still arrive
 * beside the reason why others are missing. `canTryAgain` goes with `keepsIncomplete` of the
 * input, which keeps the recording that another stop needs.
 */
export const transcriptionStopResultSchema = z.object({
  text: z.string(),
  /** Why words are missing, if any are. */
  trouble: z.string().optional(),
  /** Whether another stop may still bring them. */
  canTryAgain: z.boolean().optional(),
})
export type TranscriptionStopResult = z.output<typeof transcriptionStopResultSchema>

/**
 * After the partials "good" and "good morning" and the final "Good morning.", a listener has shown
 * the second partial in place of the first and then appended the final text. With the kind "error"
 * the same field holds a message, which does not belong in the transcript. The session id tells
 * apart the sessions that share this one event.
 */
export const transcriptionDeltaEventSchema = z.object({
  sessionId: z.string(),
  /** A "partial" replaces the one before it, a "final" is appended, an "error" carries a message. */
  kind: z.enum(['partial', 'final', 'error']),
  text: z.string(),
})
export type TranscriptionDeltaEvent = z.output<typeof transcriptionDeltaEventSchema>

/**
 * A function at the end of a request builds the input from plain arguments: 'a' and true become `{
 * sessionId: 'a', keepsIncomplete: true }` for a stop. Two replies are unwrapped by a transform,
 * the session id on starting and the number cleared on clearing, so callers get the bare value and
 * not the object of the schema.
 */
export const transcriptionRequests = {
  transcriptionListModels: request(
    'transcription:listModels',
    'listTranscriptionModels',
    transcriptionListModelsInputSchema,
    transcriptionModelSchema.array(),
    (provider: TranscriptionProviderId) => ({ provider }),
  ),
  transcriptionTranscribeClip: checked(
    request(
      'transcription:transcribeClip',
      'transcribeClip',
      transcribeClipInputSchema,
      transcribeClipResultSchema,
    ),
  ),
  transcriptionStart: checked(
    request(
      'transcription:start',
      'startTranscription',
      transcriptionStartInputSchema,
      transcriptionStartResultSchema.transform(({ sessionId }) => sessionId),
    ),
  ),
  transcriptionChunk: request(
    'transcription:chunk',
    'sendTranscriptionChunk',
    transcriptionChunkInputSchema,
    noReply,
    (sessionId: string, audioBase64: string) => ({ sessionId, audioBase64 }),
  ),
  transcriptionStop: checked(
    request(
      'transcription:stop',
      'stopTranscription',
      transcriptionStopInputSchema,
      transcriptionStopResultSchema,
      (sessionId: string, keepsIncomplete?: boolean) => ({ sessionId, keepsIncomplete }),
    ),
  ),
  transcriptSegmentSave: checked(
    request(
      'transcripts:segment:save',
      'saveTranscriptSegment',
      transcriptSegmentSaveInputSchema,
      standupTranscriptSchema,
    ),
  ),
  transcriptsForRunList: checked(
    request(
      'transcripts:forRun:list',
      'listTranscriptsForRun',
      transcriptsForRunListInputSchema,
      standupTranscriptSchema.array(),
      (standupRunId: string) => ({ standupRunId }),
    ),
  ),
  transcriptAudioGet: checked(
    request(
      'transcripts:audio:get',
      'getTranscriptAudio',
      transcriptAudioGetInputSchema,
      transcriptAudioResultSchema,
      (id: string) => ({ id }),
    ),
  ),
  standupNotesSynthesize: checked(
    request(
      'standup:notes:synthesize',
      'synthesizeStandupNotes',
      standupNotesInputSchema,
      standupNotesResultSchema,
      (runId: string) => ({ runId }),
    ),
  ),
  standupNotesGet: checked(
    request(
      'standup:notes:get',
      'getStandupNotes',
      standupNotesInputSchema,
      standupNotesResultSchema,
      (runId: string) => ({ runId }),
    ),
  ),
  transcriptRecordingsStats: checked(
    request(
      'transcripts:recordings:stats',
      'getTranscriptRecordingsStats',
      noInput,
      transcriptRecordingsStatsSchema,
    ),
  ),
  transcriptRecordingsClear: checked(
    request(
      'transcripts:recordings:clear',
      'clearTranscriptRecordings',
      noInput,
      transcriptRecordingsClearResultSchema.transform(({ cleared }) => cleared),
    ),
  ),
}

export const transcriptionEvents = {
  transcriptionDelta: pushedEvent(
    'transcription:delta',
    'onTranscriptionDelta',
    transcriptionDeltaEventSchema,
  ),
}
