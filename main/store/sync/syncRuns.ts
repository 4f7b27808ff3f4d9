import { randomUUID } from 'node:crypto'
import type { SyncRun, SyncRunStatus, SyncSummary } from '../../../shared/sync/sync'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

const LONGEST_LIST = 200

const SELECT_RUNS = `
  SELECT id, workspace_id AS workspaceId, connection_id AS connectionId, provider_id AS providerId,
         scope_type AS scopeType, scope_key AS scopeKey, trigger, status, started_at AS startedAt,
         finished_at AS finishedAt, summary_json AS summary, error_message AS errorMessage
  FROM sync_runs`

const INSERT_RUN = `
  INSERT INTO sync_runs (id, workspace_id, connection_id, provider_id, scope_type, scope_key, trigger, status,
                         started_at, summary_json)
  VALUES (@id, @workspaceId, @connectionId, @providerId, @scopeType, @scopeKey, @trigger, @status, @startedAt,
          @summaryText)`

type NewRun = Pick<
  SyncRun,
  'workspaceId' | 'connectionId' | 'providerId' | 'scopeType' | 'scopeKey' | 'trigger'
> & { startedAt?: string; summary?: SyncSummary }

export function beginSyncRun({ startedAt, summary = {}, ...asked }: NewRun): SyncRun {
  const run: SyncRun = {
    ...asked,
    id: randomUUID(),
    status: 'running',
    startedAt: startedAt ?? new Date().toISOString(),
    summary,
  }
  statement(INSERT_RUN).run({
    ...run,
    connectionId: run.connectionId ?? null,
    summaryText: JSON.stringify(summary),
  })
  return run
}

const FINISH_RUN = `
  UPDATE sync_runs SET status = @status, finished_at = @finishedAt, error_message = @errorMessage,
                       summary_json = coalesce(@summary, summary_json)
  WHERE id = @runId`

/** Without a summary the run keeps the one that it began with. A later outcome overwrites an earlier one. */
export function finishSyncRun(
  runId: string,
  outcome: { status: SyncRunStatus; finishedAt?: string; summary?: SyncSummary; errorMessage?: string },
): SyncRun | undefined {
  statement(FINISH_RUN).run({
    runId,
    status: outcome.status,
    finishedAt: outcome.finishedAt ?? new Date().toISOString(),
    summary: outcome.summary ? JSON.stringify(outcome.summary) : null,
    errorMessage: outcome.errorMessage ?? null,
  })
  return getSyncRun(runId)
}

export function getSyncRun(runId: string): SyncRun | undefined {
  const row = statement<SyncRunRow>(`${SELECT_RUNS} WHERE id = ?`).get(runId)
  return row && rowToSyncRun(row)
}

/** Latest start first. */
export function listRecentSyncRuns(workspaceId: string, limit = 25): SyncRun[] {
  return statement<SyncRunRow>(`${SELECT_RUNS} WHERE workspace_id = ? ORDER BY started_at DESC LIMIT ?`)
    .all(workspaceId, Math.min(Math.max(limit, 1), LONGEST_LIST))
    .map(rowToSyncRun)
}

type SyncScope = Pick<SyncRun, 'workspaceId' | 'providerId' | 'scopeType' | 'scopeKey'>

/** All runs are kept, which can be half a million in a year. So whatever reads them looks at the newest only. */
const RUNS_OF_SCOPE = `
  FROM sync_runs
  WHERE workspace_id = @workspaceId AND provider_id = @providerId AND scope_type = @scopeType
        AND scope_key = @scopeKey AND started_at <= @now`

const LAST_STATUS = `SELECT status ${RUNS_OF_SCOPE} ORDER BY started_at DESC LIMIT 1`

/** How the last run of the same scope ended. One that began after now did so before the clock was set back. */
export function lastSyncStatus({
  workspaceId,
  providerId,
  scopeType,
  scopeKey,
}: SyncScope): SyncRunStatus | undefined {
  const now = new Date().toISOString()
  return statement<SyncRunStatus>(LAST_STATUS)
    .pluck()
    .get({ workspaceId, providerId, scopeType, scopeKey, now })
}

const WENT_THROUGH = `status IN ('success', 'partial') AND finished_at <= @now`

const LAST_END = `SELECT finished_at ${RUNS_OF_SCOPE} AND ${WENT_THROUGH} ORDER BY started_at DESC LIMIT 1`

/** When the last run of the same scope that went through came to its end. */
export function lastSyncEnd({ workspaceId, providerId, scopeType, scopeKey }: SyncScope): string | undefined {
  const now = new Date().toISOString()
  return statement<string>(LAST_END).pluck().get({ workspaceId, providerId, scopeType, scopeKey, now })
}

const LATEST_END = `
  SELECT max(finished_at) FROM (
    SELECT connection_id, status, finished_at FROM sync_runs
    WHERE workspace_id = @workspaceId AND started_at <= @now ORDER BY started_at DESC LIMIT ${LONGEST_LIST})
  WHERE ${WENT_THROUGH} AND connection_id IN (SELECT id FROM connections)`

/** When the workspace was last synced through a connection that is still there, as far as its newest runs tell. */
export function latestSyncEnd(workspaceId: string, now: string): string | undefined {
  return statement<string | null>(LATEST_END).pluck().get({ workspaceId, now }) ?? undefined
}

type SyncRunRow = Omit<SyncRun, 'summary'> & { summary: string }

function rowToSyncRun(row: SyncRunRow): SyncRun {
  return { ...withoutNulls(row), summary: JSON.parse(row.summary) }
}
