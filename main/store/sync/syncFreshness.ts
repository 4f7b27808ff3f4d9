/*
 * Keeps the latest known freshness of each scope that a workspace syncs from a provider, one row
 * per scope. Writing replaces the row and returns it as stored, and listing gives a workspace's
 * rows in a fixed order. A pending summary is JSON text in the table and an object outside it.
 */
import type { SyncFreshness, SyncProviderId, SyncSummary } from '../../../shared/sync/sync'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

const SELECT_FRESHNESS = `
  SELECT id, workspace_id AS workspaceId, provider_id AS providerId, scope_type AS scopeType,
         scope_key AS scopeKey, freshness, last_checked_at AS lastCheckedAt, last_synced_at AS lastSyncedAt,
         next_check_at AS nextCheckAt, pending_summary_json AS pendingSummary, error_message AS errorMessage,
         updated_at AS updatedAt
  FROM sync_freshness`

type FreshnessScope = Pick<SyncFreshness, 'workspaceId' | 'providerId' | 'scopeType' | 'scopeKey'>

/**
 * Callers leave out the id, which is derived from the scope. They may set updatedAt themselves,
 * otherwise the time of writing is used.
 */
type FreshnessInput = Omit<SyncFreshness, 'id' | 'pendingSummary' | 'updatedAt'> & {
  pendingSummary?: SyncSummary
  updatedAt?: string
}

/**
 * The conflict is on the four scope columns and not on the id. Both identify the same row, because
 * the id is built from these four values.
 */
const UPSERT_FRESHNESS = `
  INSERT INTO sync_freshness (id, workspace_id, provider_id, scope_type, scope_key, freshness, last_checked_at,
                              last_synced_at, next_check_at, pending_summary_json, error_message, updated_at)
  VALUES (@id, @workspaceId, @providerId, @scopeType, @scopeKey, @freshness, @lastCheckedAt, @lastSyncedAt,
          @nextCheckAt, @pendingSummary, @errorMessage, @updatedAt)
  ON CONFLICT (workspace_id, provider_id, scope_type, scope_key) DO UPDATE SET
    freshness = excluded.freshness, last_checked_at = excluded.last_checked_at,
    last_synced_at = excluded.last_synced_at, next_check_at = excluded.next_check_at,
    pending_summary_json = excluded.pending_summary_json, error_message = excluded.error_message,
    updated_at = excluded.updated_at`

/** Writes the scope's whole row: what is not given is cleared. */
export function upsertSyncFreshness(input: FreshnessInput): SyncFreshness {
  const id = syncFreshnessId(input)
  // The order matters: the nulls come before the input so that given values win, and the last
  // three come after it. The summary in the input is an object, which SQLite can't bind, so its
  // JSON text has to replace it.
  statement(UPSERT_FRESHNESS).run({
    lastCheckedAt: null,
    lastSyncedAt: null,
    nextCheckAt: null,
    errorMessage: null,
    ...input,
    id,
    pendingSummary: JSON.stringify(input.pendingSummary ?? {}),
    updatedAt: input.updatedAt ?? new Date().toISOString(),
  })
  // The row exists, whether it was just inserted or updated, since the same scope leads to the
  // same id.
  return rowToSyncFreshness(statement<SyncFreshnessRow>(`${SELECT_FRESHNESS} WHERE id = ?`).get(id)!)
}

export function listSyncFreshnessForWorkspace(workspaceId: string): SyncFreshness[] {
  return statement<SyncFreshnessRow>(
    `${SELECT_FRESHNESS} WHERE workspace_id = ? ORDER BY provider_id, scope_type, scope_key`,
  )
    .all(workspaceId)
    .map(rowToSyncFreshness)
}

/** Takes back a provider's warning, since its cause is mended. The next check finds out whether there is news. */
export function forgetSyncFailure(workspaceId: string, providerId: SyncProviderId): void {
  // Rows in another state are left alone, and so are the times of the rows that change, updated_at
  // included.
  statement(`
    UPDATE sync_freshness SET freshness = 'unknown', error_message = NULL
    WHERE workspace_id = ? AND provider_id = ? AND freshness = 'needs_attention'`).run(
    workspaceId,
    providerId,
  )
}

/** Deletes what is known of a provider's freshness, except for the row `keptId` if one is named. */
export function deleteSyncFreshnessForProvider(
  workspaceId: string,
  providerId: SyncProviderId,
  keptId = '',
): void {
  statement('DELETE FROM sync_freshness WHERE workspace_id = ? AND provider_id = ? AND id <> ?').run(
    workspaceId,
    providerId,
    keptId,
  )
}

function syncFreshnessId({ workspaceId, providerId, scopeType, scopeKey }: FreshnessScope): string {
  // For example, workspace "w" with provider "jira", scope type "provider" and key "jira" gives
  // "w:jira:provider:jira".
  return [workspaceId, providerId, scopeType, scopeKey].join(':')
}

type SyncFreshnessRow = Omit<SyncFreshness, 'pendingSummary'> & { pendingSummary: string }

function rowToSyncFreshness(row: SyncFreshnessRow): SyncFreshness {
  return { ...withoutNulls(row), pendingSummary: JSON.parse(row.pendingSummary) }
}
