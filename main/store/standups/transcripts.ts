/*
 * Stores what was said in a stand-up run, one row for each segment, together with the path of its
 * recording. Saving looks for the segment's row first and then inserts or updates under that id,
 * within one transaction. Recording paths can be listed and cleared on their own, which leaves the
 * text in place.
 */
import { randomUUID } from 'node:crypto'
import type { StandupTranscript } from '../../../shared/standups/transcripts'
import { inTransaction, statement } from '../database'
import { withoutNulls } from '../withoutNulls'

const SELECT_TRANSCRIPTS = `
  SELECT id, standup_run_id AS standupRunId, kind, participant_member_id AS participantMemberId,
         display_name AS displayName, provider, model, text, audio_file_path AS audioFilePath,
         started_at AS startedAt, completed_at AS completedAt, created_at AS createdAt
  FROM standup_transcripts`

/**
 * A run's transcripts in the order of speaking. What a service was slow to write down is saved after what was said
 * later.
 */
export function listTranscriptsForRun(standupRunId: string): StandupTranscript[] {
  // A segment without a start time is placed by when it was first saved. Equal times fall back to
  // the order of insertion.
  return statement<StandupTranscript>(
    `${SELECT_TRANSCRIPTS} WHERE standup_run_id = ? ORDER BY COALESCE(started_at, created_at), rowid`,
  )
    .all(standupRunId)
    .map(withoutNulls)
}

export function getTranscript(id: string): StandupTranscript | undefined {
  const row = statement<StandupTranscript>(`${SELECT_TRANSCRIPTS} WHERE id = ?`).get(id)
  return row && withoutNulls(row)
}

/**
 * In SQL null doesn't equal null. Without COALESCE a segment that has no participant would not be
 * found, and each save would add another row.
 */
const FIND_SEGMENT = `
  SELECT id FROM standup_transcripts
  WHERE standup_run_id = @standupRunId AND kind = @kind
    AND COALESCE(participant_member_id, '') = COALESCE(@participantMemberId, '')`

/**
 * Selecting from standup_runs makes the insert depend on the run: if it is gone, there is no
 * source row and nothing is written. On a conflict created_at stays as it was, and a null path
 * keeps the stored one.
 */
const UPSERT_SEGMENT = `
  INSERT INTO standup_transcripts (id, standup_run_id, kind, participant_member_id, display_name, provider, model,
                                   text, audio_file_path, started_at, completed_at, created_at)
  SELECT @id, id, @kind, @participantMemberId, @displayName, @provider, @model, @text, @audioFilePath, @startedAt,
         @completedAt, @now
  FROM standup_runs WHERE id = @standupRunId
  ON CONFLICT (id) DO UPDATE SET
    display_name = excluded.display_name, provider = excluded.provider, model = excluded.model,
    text = excluded.text, audio_file_path = COALESCE(excluded.audio_file_path, audio_file_path),
    started_at = excluded.started_at, completed_at = excluded.completed_at`

/**
 * A run has one segment for each kind and participant: saved again, it takes all that is given but keeps its sound.
 * Fails when the run went with its workspace meanwhile.
 */
export function saveTranscript(input: Omit<StandupTranscript, 'id' | 'createdAt'>): StandupTranscript {
  // The driver rejects a named parameter that is absent, so optional fields start as null and the
  // input overrides them.
  const row = {
    participantMemberId: null,
    displayName: null,
    provider: null,
    model: null,
    audioFilePath: null,
    startedAt: null,
    completedAt: null,
    ...input,
    now: new Date().toISOString(),
  }
  return inTransaction(() => {
    const id = statement<string>(FIND_SEGMENT).pluck().get(row) ?? randomUUID()
    statement(UPSERT_SEGMENT).run({ ...row, id })
    // Nothing under this id means that the insert found no run. Throwing rolls the transaction
    // back.
    const transcript = getTranscript(id)
    if (!transcript) throw new Error('Standup run not found.')
    return transcript
  })
}

export function listRecordingPaths(): string[] {
  return statement<string>(
    'SELECT audio_file_path FROM standup_transcripts WHERE audio_file_path IS NOT NULL',
  )
    .pluck()
    .all()
}

export function forgetRecording(path: string): void {
  statement('UPDATE standup_transcripts SET audio_file_path = NULL WHERE audio_file_path = ?').run(path)
}
