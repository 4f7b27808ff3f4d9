/*
 * Creates the table of voices, once for each file. Two connections may hold the same voice_id, but
 * one connection can't hold it twice, which the UNIQUE rule ensures.
 */
import type { Database } from 'better-sqlite3'
import { migrateOnce } from './markers'

const VOICE_TABLE = `
  CREATE TABLE IF NOT EXISTS elevenlabs_voices (
    id TEXT PRIMARY KEY,
    connection_id TEXT NOT NULL,
    voice_id TEXT NOT NULL,
    name TEXT NOT NULL,
    category TEXT,
    preview_url TEXT,
    synced_at TEXT NOT NULL,
    UNIQUE (connection_id, voice_id)
  );
  CREATE INDEX IF NOT EXISTS elevenlabs_voices_connection_idx ON elevenlabs_voices (connection_id);
`

export function migrateElevenLabsVoices(database: Database): void {
  migrateOnce(database, 'elevenlabs_voices_v1', () => database.exec(VOICE_TABLE))
}
