/*
 * Transcribes speech, either a whole clip at once or a live session that is started, fed with
 * chunks and stopped. The session's id ties these calls together, and text that arrives meanwhile
 * is pushed to the window that started it. Requests that keep or read stored transcripts refuse.
 */
import { transcriptionEvents, transcriptionRequests } from '../../../shared/transcription'
import {
  abandonTranscriptionSession,
  listTranscriptionModels,
  pushTranscriptionChunk,
  startTranscriptionSession,
  stopTranscriptionSession,
  transcribeClip,
} from '../../standups/transcription'
import { type Handlers, notBuiltYet } from '../handler'
import { pushEvent } from '../pushEvent'
import { saving } from '../saving'

const {
  transcriptSegmentSave,
  transcriptsForRunList,
  transcriptAudioGet,
  standupNotesSynthesize,
  standupNotesGet,
  transcriptRecordingsStats,
  transcriptRecordingsClear,
} = transcriptionRequests

/** The service is told of the end even when the application is being closed. */
const abandonStarted = saving(async (started: Promise<string>) => abandonTranscriptionSession(await started))

export const transcriptionHandlers: Handlers<typeof transcriptionRequests> = {
  transcriptionListModels: ({ provider }) => listTranscriptionModels(provider),
  // The audio travels as base64 text and is decoded here; whatever is not about the clip itself
  // stays together in `config`.
  transcriptionTranscribeClip: ({ audioBase64, mimeType, durationMs, ...config }) =>
    transcribeClip(config, { audio: Buffer.from(audioBase64, 'base64'), mimeType, durationMs }),
  async transcriptionStart(config, caller) {
    // Kept as a promise and not awaited yet, so that the next step can be registered while the
    // session is still starting.
    const started = startTranscriptionSession(config, delta =>
      pushEvent(transcriptionEvents.transcriptionDelta, delta, [caller]),
    )
    // A page that leaves during the start is covered too, as `abandonStarted` waits for the id
    // first. If the start failed, that wait rejects, and the empty catch keeps it from becoming an
    // unhandled rejection.
    caller.onPageLeft(() => void abandonStarted(started).catch(() => {}))
    return { sessionId: await started }
  },
  transcriptionChunk: ({ sessionId, audioBase64 }) => pushTranscriptionChunk(sessionId, audioBase64),
  transcriptionStop: async ({ sessionId }) => ({ text: await stopTranscriptionSession(sessionId) }),
  ...notBuiltYet(
    {
      transcriptSegmentSave,
      transcriptsForRunList,
      transcriptAudioGet,
      standupNotesSynthesize,
      standupNotesGet,
      transcriptRecordingsStats,
      transcriptRecordingsClear,
    },
    'keep transcripts',
  ),
}
