import { DAY_MS } from '../../../shared/dayMs'
import { subtractOverlap } from '../../http/subtractOverlap'
import { hasStatusEventsForProject } from '../../store/jira/statusEvents'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { INCREMENTAL_SYNC_OVERLAP_MS, type ProjectSync } from './projectCursor'

const CHANGELOG_LOOKBACK_MS = 180 * DAY_MS

/** How far the status histories of a project's tickets are read. */
export interface HistoryCursor {
  projectId: string
  projectKey: string
  /** When the last run began that read the histories of all newly updated tickets. Absent before the first. */
  lastSyncedAt?: string
  /** Tickets that were last updated in this time may still lack their histories. Absent once all are here. */
  missing?: { since: string; until: string }
  /** The time since which all moves are known. Absent while the first reading is under way. */
  historySince?: string
}

export const changelogSyncScope = (projectId: string) => syncScopes.histories + projectId

/** The time since which all moves of a project's tickets are known. */
export function getHistorySince(connectionId: string, projectId: string): string | undefined {
  return getSyncMetadata<HistoryCursor>(connectionId, changelogSyncScope(projectId))?.historySince
}

/** What one run reads: the histories of tickets that were updated since `newSince`, and those that were missing. */
export interface HistoryReading extends Pick<HistoryCursor, 'missing' | 'historySince'> {
  newSince: string
}

export function beginHistoryReading(
  connectionId: string,
  { project, startedAt }: ProjectSync,
): HistoryReading {
  const cursor = getSyncMetadata<HistoryCursor>(connectionId, changelogSyncScope(project.id))
  if (cursor?.lastSyncedAt && hasStatusEventsForProject(connectionId, project.id))
    return {
      newSince: subtractOverlap(cursor.lastSyncedAt, INCREMENTAL_SYNC_OVERLAP_MS),
      missing: cursor.missing,
      historySince: cursor.historySince,
    }
  const since = new Date(Date.now() - CHANGELOG_LOOKBACK_MS).toISOString()
  return { newSince: startedAt, missing: { since, until: startedAt }, historySince: cursor?.historySince }
}

/**
 * Notes how far histories are read. While a run is still reading them, the most recently updated tickets first,
 * `reached` is when the last of those was updated. Tickets that a backfill has yet to bring lack their histories as
 * well.
 */
export function saveHistoryCursor(
  connectionId: string,
  { project, startedAt, backfillBefore = '' }: ProjectSync,
  reading: HistoryReading,
  reached = '',
): void {
  const since = reading.missing?.since ?? reading.newSince
  const until = reached > backfillBefore ? reached : backfillBefore
  const missing = until > since ? { since, until } : undefined
  const readSince = missing?.until ?? since
  const isKnownLonger = reading.historySince && reading.historySince < readSince
  const cursor: HistoryCursor = {
    projectId: project.id,
    projectKey: project.key,
    lastSyncedAt: startedAt,
    missing,
    historySince: reached || isKnownLonger ? reading.historySince : readSince,
  }
  saveSyncMetadata(connectionId, 'jira', changelogSyncScope(project.id), cursor)
}
