/*
 * Defines the transcript of a standup, and the inputs and replies for saving it, listing those of
 * a run, fetching audio and handling notes and recordings. The input for saving and the reply for
 * notes derive from the transcript's own schema, so a field added there reaches them too.
 */
import { z } from 'zod'

export const transcriptKindSchema = z.enum(['participant', 'parking_lot', 'summary'])

/** A standup run has at most one segment for each kind and participant. */
export const standupTranscriptSchema = z.object({
  id: z.string(),
  standupRunId: z.string(),
  kind: transcriptKindSchema,
  participantMemberId: z.string().optional(),
  displayName: z.string().optional(),
  provider: z.string().optional(),
  model: z.string().optional(),
  text: z.string(),
  audioFilePath: z.string().optional(),
  startedAt: z.string().optional(),
  completedAt: z.string().optional(),
  createdAt: z.string(),
})
export type StandupTranscript = z.output<typeof standupTranscriptSchema>

/**
 * The id, the file path and the creation time are not a caller's to set: if sent, they are
 * stripped on parsing. `standupRunId` is declared again to refuse an empty string, which the
 * transcript's own schema allows.
 */
export const transcriptSegmentSaveInputSchema = standupTranscriptSchema
  .omit({ id: true, audioFilePath: true, createdAt: true })
  .extend({
    standupRunId: z.string().min(1),
    /** A whole audio file. A segment saved again without one keeps its earlier recording. */
    audioBase64: z.string().optional(),
    audioMimeType: z.string().optional(),
  })
export type TranscriptSegmentSaveInput = z.output<typeof transcriptSegmentSaveInputSchema>

export const transcriptsForRunListInputSchema = z.object({ standupRunId: z.string().min(1) })

export const transcriptAudioGetInputSchema = z.object({ id: z.string().min(1) })

export const transcriptAudioResultSchema = z.object({ dataUrl: z.string().optional() })

export const standupNotesInputSchema = z.object({ runId: z.string().min(1) })

/**
 * Null is a valid reply here, so a caller must allow for a run without notes.
 */
export const standupNotesResultSchema = standupTranscriptSchema.nullable()

export const transcriptRecordingsStatsSchema = z.object({ count: z.int().min(0), bytes: z.int().min(0) })
export type TranscriptRecordingsStats = z.output<typeof transcriptRecordingsStatsSchema>

export const transcriptRecordingsClearResultSchema = z.object({ cleared: z.int().min(0) })
