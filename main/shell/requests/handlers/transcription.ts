/*
 * Runs live transcription sessions, transcribes single clips, and serves stored transcripts,
 * recordings and notes. A session starts with a configuration and yields an id, which later chunks
 * and the stop must carry; its text comes back as events to the window that started it, not as
 * answers to the chunks. If that page is left, the session is abandoned.
 */
import { transcriptionEvents, type transcriptionRequests } from '../../../../shared/standups/transcription'
import { getStandupNotes, synthesizeStandupNotes } from '../../../standups/notes'
import {
  clearTranscriptRecordings,
  getTranscriptAudioDataUrl,
  saveTranscriptSegment,
  transcriptRecordingsStats,
} from '../../../standups/recordings'
import {
  abandonTranscriptionSession,
  listTranscriptionModels,
  pushTranscriptionChunk,
  startTranscriptionSession,
  stopTranscriptionSession,
  transcribeClip,
} from '../../../standups/transcription'
import { listTranscriptsForRun } from '../../../store/standups/transcripts'
import { pushEvent } from '../../window/pushEvent'
import type { Handlers } from '../handler'
import { saving } from '../saving'

/** The service is told of the end even when the application is being closed. */
const abandonStarted = saving(async (started: Promise<string>) => abandonTranscriptionSession(await started))

export const transcriptionHandlers: Handlers<typeof transcriptionRequests> = {
  transcriptionListModels: ({ provider }) => listTranscriptionModels(provider),
  // The audio fields are picked out and whatever else the input holds becomes the configuration.
  // The audio arrives as base64 text and is decoded to bytes here.
  transcriptionTranscribeClip: ({ audioBase64, mimeType, durationMs, ...config }) =>
    transcribeClip(config, { audio: Buffer.from(audioBase64, 'base64'), mimeType, durationMs }),
  async transcriptionStart(config, caller) {
    // Deliberately not awaited yet: the promise itself is needed for the line that follows.
    const started = startTranscriptionSession(config, delta =>
      pushEvent(transcriptionEvents.transcriptionDelta, delta, [caller]),
    )
    // Registered before the wait, so a page left while the session is still starting is covered
    // too: abandonStarted waits for the id and then ends the session. If the start failed there is
    // nothing to abandon, and the empty catch keeps that from becoming an unhandled rejection. The
    // asker still gets the error from the await below.
    caller.onPageLeft(() => void abandonStarted(started).catch(() => {}))
    return { sessionId: await started }
  },
  transcriptionChunk: ({ sessionId, audioBase64 }) => pushTranscriptionChunk(sessionId, audioBase64),
  transcriptionStop: ({ sessionId, keepsIncomplete }) => stopTranscriptionSession(sessionId, keepsIncomplete),
  transcriptSegmentSave: saveTranscriptSegment,
  transcriptsForRunList: ({ standupRunId }) => listTranscriptsForRun(standupRunId),
  transcriptAudioGet: async ({ id }) => ({ dataUrl: await getTranscriptAudioDataUrl(id) }),
  transcriptRecordingsStats,
  transcriptRecordingsClear: async () => ({ cleared: await clearTranscriptRecordings() }),
  // Missing notes are answered as null and not undefined, here and in the next request.
  standupNotesSynthesize: async ({ runId }) => (await synthesizeStandupNotes(runId)) ?? null,
  standupNotesGet: async ({ runId }) => (await getStandupNotes(runId)) ?? null,
}
