/*
 * Adds three transcription columns to `teams`, so the rename from `standups` has to come first.
 * Existing teams start with transcription off and no provider or model.
 */
import type { Database } from 'better-sqlite3'
import { addColumn } from '../schema/columns'
import { migrateOnce } from './markers'

export function migrateStandupTranscription(database: Database): void {
  migrateOnce(database, 'standup_transcription_v1', () => {
    const add = (column: string, type: string) => addColumn(database, 'teams', column, `${column} ${type}`)
    add('transcription_enabled', 'INTEGER NOT NULL DEFAULT 0')
    add('transcription_provider', 'TEXT')
    add('transcription_model', 'TEXT')
  })
}
