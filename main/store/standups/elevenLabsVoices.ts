/*
 * Holds each connection's voices as a snapshot. A refresh replaces the connection's rows in one
 * transaction, and the listing reads them back by name.
 */
import type { ElevenLabsVoice } from '../../../shared/standups/speech'
import { inTransaction, statement, writeAll } from '../database'
import { withoutNulls } from '../withoutNulls'

const LIST_VOICES = `
  SELECT voice_id AS id, name, category, preview_url AS previewUrl, synced_at AS syncedAt
  FROM elevenlabs_voices WHERE connection_id = ? ORDER BY name`

/** The voices as of the last refresh, by name. */
export function listElevenLabsVoicesFromDb(connectionId: string): ElevenLabsVoice[] {
  return statement<ElevenLabsVoice>(LIST_VOICES).all(connectionId).map(withoutNulls)
}

/**
 * Both the row's id and the conflict key include the connection, so two connections can hold the
 * same voice. As the old rows are deleted first, a conflict arises when the given list names a
 * voice twice: the later entry wins.
 */
const UPSERT_VOICE = `
  INSERT INTO elevenlabs_voices (id, connection_id, voice_id, name, category, preview_url, synced_at)
  VALUES (@connectionId || ':elevenlabs-voice:' || @id, @connectionId, @id, @name, @category, @previewUrl, @now)
  ON CONFLICT (connection_id, voice_id) DO UPDATE SET
    name = excluded.name, category = excluded.category, preview_url = excluded.preview_url`

export function replaceElevenLabsVoicesInDb(connectionId: string, voices: readonly ElevenLabsVoice[]): void {
  const now = new Date().toISOString()
  inTransaction(() => {
    // Removes voices that the new list lacks. An empty list leaves the connection with none.
    statement('DELETE FROM elevenlabs_voices WHERE connection_id = ?').run(connectionId)
    writeAll(
      UPSERT_VOICE,
      voices.map(({ id, name, category = null, previewUrl = null }) => ({
        connectionId,
        id,
        name,
        category,
        previewUrl,
        now,
      })),
    )
  })
}
