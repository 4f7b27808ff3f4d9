/*
 * Creates the table of transcripts under the marker `transcripts_v1`, with an index to find those
 * of a run. Nothing makes `standup_run_id` unique, so a run may have several; a transcript without
 * text holds an empty one, not null.
 */
import type { Database } from 'better-sqlite3'
import { migrateOnce } from './markers'

const TRANSCRIPT_TABLE = `
  CREATE TABLE IF NOT EXISTS standup_transcripts (
    id TEXT PRIMARY KEY,
    standup_run_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    participant_member_id TEXT,
    display_name TEXT,
    provider TEXT,
    model TEXT,
    text TEXT NOT NULL DEFAULT '',
    audio_file_path TEXT,
    started_at TEXT,
    completed_at TEXT,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS standup_transcripts_run_idx ON standup_transcripts (standup_run_id);
`

export function migrateTranscripts(database: Database): void {
  migrateOnce(database, 'transcripts_v1', () => database.exec(TRANSCRIPT_TABLE))
}
