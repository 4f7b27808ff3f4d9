import type { SyncRunStatus, SyncSummary } from '../../../shared/sync/sync'
import { SyncCancelled } from '../../http/errors'
import { sleep } from '../../http/sleep'
import { logMain, summarizeError } from '../../log'
import { resolveSetupReferences } from '../../store/cloud/resolveReferences'
import { getConnectionFromDb, removeConnectionFromDb } from '../../store/connections/connections'
import { inTransaction } from '../../store/database'
import { explainStoreFailure } from '../../store/explainStoreFailure'
import { beginSyncRun, finishSyncRun } from '../../store/sync/syncRuns'
import { forgetTexts } from '../connections/forgetTexts'
import { broadcastSyncStatus } from './broadcastSyncStatus'
import { noteSyncForRadar } from './radarJob'

const RECORD_AGAIN_MS = 10_000

export type SyncEnd<Result> = { result: Result } | { error: unknown; message: string }

interface RecordedSync<Result> {
  run: Parameters<typeof beginSyncRun>[0]
  /** The connection that the sync works with. */
  connectionId: string | undefined
  sync: () => Promise<Result>
  outcomeOf: (result: Result) => { status: SyncRunStatus; summary: SyncSummary }
  /** What a failed run is recorded with. Without it, the run keeps the summary that it began with. */
  failedSummary?: SyncSummary
  /** The message that is recorded of a failure which isn't an error. */
  unknownFailure: string
  /** Writes the provider's freshness, unless the connection has gone. */
  mark?: (status: SyncRunStatus, end: SyncEnd<Result>) => void
}

/** Records a sync from its beginning to its end, whatever that is, and tells the page. */
export async function recordSync<Result>(recorded: RecordedSync<Result>): Promise<SyncEnd<Result>> {
  const { run, connectionId, outcomeOf, failedSummary, mark } = recorded
  const { id } = beginSyncRun(run)
  const end = await runToItsEnd(recorded)
  const outcome =
    'result' in end
      ? outcomeOf(end.result)
      : end.error instanceof SyncCancelled
        ? { status: 'cancelled' as const, summary: failedSummary }
        : { status: 'failed' as const, summary: failedSummary, errorMessage: end.message }
  const recordEnd = () => {
    inTransaction(() => {
      if (connectionId !== undefined && !getConnectionFromDb(connectionId)) {
        // The connection was removed or replaced meanwhile. What came in since then belongs to nobody.
        removeConnectionFromDb(connectionId)
        forgetTexts()
        finishSyncRun(id, { status: 'cancelled', summary: outcome.summary })
      } else {
        finishSyncRun(id, outcome)
        mark?.(outcome.status, end)
        if ('result' in end) noteSyncForRadar(run)
        resolveSetupReferences(run.workspaceId)
      }
    })
    broadcastSyncStatus(run.workspaceId)
  }
  try {
    recordEnd()
  } catch (error) {
    logMain('error', 'sync', "The end of a sync can't be recorded yet", { error: summarizeError(error) })
    void recordLater(recordEnd)
  }
  return end
}

/**
 * Tries until the end is recorded, where the disk was full or the file locked. Without its end the sync would seem to
 * run for good.
 */
async function recordLater(recordEnd: () => void): Promise<void> {
  for (;;) {
    await sleep(RECORD_AGAIN_MS)
    try {
      return recordEnd()
    } catch {}
  }
}

async function runToItsEnd<Result>({ sync, unknownFailure }: RecordedSync<Result>): Promise<SyncEnd<Result>> {
  try {
    return { result: await sync() }
  } catch (failure) {
    const error = explainStoreFailure(failure)
    return { error, message: error instanceof Error ? error.message : unknownFailure }
  }
}
