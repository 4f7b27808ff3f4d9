import type { SyncProviderId } from '../../../shared/sync/sync'
import { statement } from '../database'

const UPSERT_METADATA = `
  INSERT INTO sync_metadata (id, connection_id, provider_id, scope, metadata_json, last_synced_at)
  VALUES (@id, @connectionId, @providerId, @scope, @metadata, @now)
  ON CONFLICT (connection_id, scope) DO UPDATE SET
    provider_id = excluded.provider_id, metadata_json = excluded.metadata_json,
    last_synced_at = excluded.last_synced_at`

/** Keeps what a sync needs to know at its next run. The record is its own: nothing here looks inside. */
export function saveSyncMetadata(
  connectionId: string,
  providerId: SyncProviderId,
  scope: string,
  metadata: object,
): void {
  statement(UPSERT_METADATA).run({
    id: `${connectionId}:${scope}`,
    connectionId,
    providerId,
    scope,
    metadata: JSON.stringify(metadata),
    now: new Date().toISOString(),
  })
}

export function getSyncMetadata<Metadata extends object>(
  connectionId: string,
  scope: string,
): Metadata | undefined {
  const stored = statement<string>(
    'SELECT metadata_json FROM sync_metadata WHERE connection_id = ? AND scope = ?',
  )
    .pluck()
    .get(connectionId, scope)
  return stored === undefined ? undefined : JSON.parse(stored)
}

export function deleteSyncMetadata(connectionId: string, scope: string): void {
  statement('DELETE FROM sync_metadata WHERE connection_id = ? AND scope = ?').run(connectionId, scope)
}

/** Finds a prefix by a range of the table's key, which takes it as it stands: LIKE would read "_" and "%" in it. */
const WITH_PREFIX = `
  FROM sync_metadata
  WHERE connection_id = @connectionId AND scope >= @prefix AND scope < @prefix || char(0x10FFFF)`

export function latestSyncMetadataTime(connectionId: string, prefix: string): string | undefined {
  const time = statement<string | null>(`SELECT max(last_synced_at) ${WITH_PREFIX}`).pluck()
  return time.get({ connectionId, prefix }) ?? undefined
}

/** The record that was written last. */
export function latestSyncMetadata<Metadata extends object>(
  connectionId: string,
  prefix: string,
): Metadata | undefined {
  const latest = `SELECT metadata_json ${WITH_PREFIX} ORDER BY last_synced_at DESC LIMIT 1`
  const stored = statement<string>(latest).pluck().get({ connectionId, prefix })
  return stored === undefined ? undefined : JSON.parse(stored)
}

export function deleteSyncMetadataByScopePrefix(connectionId: string, prefix: string): number {
  return statement(`DELETE ${WITH_PREFIX}`).run({ connectionId, prefix }).changes
}
