import { statement } from '../database'
import { NULLABLE_SETUP_PREFERENCE_KEYS } from './setupRecords'

const CLEAR_BLANK_PREFERENCES = `
  UPDATE cloud_setup_operations SET data_json = '{"value":null}', content_hash = @contentHash, updated_at = @now
  WHERE device_id = @deviceId AND status = 'pending' AND entity_type = 'preference'
    AND entity_id IN (SELECT value FROM json_each(@keys))
    AND trim(data_json ->> 'value', char(9, 10, 13, 32)) = ''`

/** Earlier versions queued a choice that was cleared as a blank text. `contentHash` is the hash of no choice. */
export function normalizePendingPreferences(deviceId: string, contentHash: string): void {
  statement(CLEAR_BLANK_PREFERENCES).run({
    deviceId,
    contentHash,
    keys: JSON.stringify(NULLABLE_SETUP_PREFERENCE_KEYS),
    now: new Date().toISOString(),
  })
}
