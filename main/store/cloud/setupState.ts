import type { CloudSetupSyncStatus } from '../../../shared/cloud/cloudSetupSync'
import { statement } from '../database'

/** A cursor stays text, since its digits may outgrow a number. */
export const FIRST_CURSOR = '0'

/** How far a device has read the account's changes, and how its last sync ended. */
interface SetupState {
  cursor: string
  status: CloudSetupSyncStatus['status']
  message: string | null
  lastSyncedAt: string | null
}

function ensureState(deviceId: string): void {
  const insert =
    'INSERT INTO cloud_setup_sync_state (device_id, updated_at) VALUES (?, ?) ON CONFLICT DO NOTHING'
  statement(insert).run(deviceId, new Date().toISOString())
}

export function readSetupState(deviceId: string): SetupState {
  ensureState(deviceId)
  return statement<SetupState>(`
    SELECT cursor, status, last_error_message AS message, last_synced_at AS lastSyncedAt
    FROM cloud_setup_sync_state WHERE device_id = ?`).get(deviceId)!
}

/**
 * Begins the account's history anew when another account signs in on this device than before, or when an earlier
 * version didn't note which one did. Gives the account that was signed in before, if it was another one.
 */
export function beginAnewForUser(deviceId: string, userId: string): string | undefined {
  ensureState(deviceId)
  const readUser = statement<string | null>('SELECT user_id FROM cloud_setup_sync_state WHERE device_id = ?')
  const before = readUser.pluck().get(deviceId) ?? undefined
  if (before === userId) return undefined
  const isAnother = before !== undefined
  statement(`
    UPDATE cloud_setup_sync_state SET
      user_id = @userId, cursor = '${FIRST_CURSOR}',
      status = iif(@isAnother, 'idle', status), last_error_message = iif(@isAnother, NULL, last_error_message),
      last_synced_at = iif(@isAnother, NULL, last_synced_at)
    WHERE device_id = @deviceId`).run({ deviceId, userId, isAnother: isAnother ? 1 : 0 })
  return before
}

const UPDATE_STATE = `
  UPDATE cloud_setup_sync_state SET
    status = @status, last_error_code = @code, last_error_message = @message,
    last_synced_at = iif(@synced, @now, last_synced_at), cursor = coalesce(@cursor, cursor), updated_at = @now
  WHERE device_id = @deviceId`

/** Every change of state clears the failure before it. */
export function writeSetupState(
  deviceId: string,
  status: SetupState['status'],
  { synced, ...values }: { code?: string; message?: string; cursor?: string; synced?: true } = {},
): void {
  ensureState(deviceId)
  statement(UPDATE_STATE).run({
    code: null,
    message: null,
    cursor: null,
    ...values,
    deviceId,
    status,
    synced: synced ? 1 : 0,
    now: new Date().toISOString(),
  })
}
