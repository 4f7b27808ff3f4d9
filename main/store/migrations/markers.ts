import type { Database } from 'better-sqlite3'
import { writePreferenceRow } from '../workspaces/preferenceRows'

/** Runs a migration unless this database has had it, and notes that it has. */
export function migrateOnce(
  database: Database,
  marker: string,
  work: (now: string) => void,
  note: (now: string) => string | object = () => '1',
): void {
  if (database.prepare('SELECT 1 FROM user_preferences WHERE key = ?').get(marker)) return
  const now = new Date().toISOString()
  work(now)
  writePreferenceRow(database, marker, note(now), now)
}
