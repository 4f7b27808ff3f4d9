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
  /** When the last reading began that came to the end of what was new. Absent before the first. */
  lastSyncedAt?: string
  /** Histories of tickets that were last updated in this time may be missing still. Absent once all are here. */
  missing?: { since: string; until: string }
  /** All moves since then are known. Absent while the first reading is under way. */
  historySince?: string
}

export const changelogSyncScope = (projectId: string) => syncScopes.histories + projectId

/** From when on all moves of a project's tickets are known. */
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
 * `reached` tells of a reading under way, newest tickets first, when the last one was updated. Tickets that a backfill
 * has yet to bring are missing with their histories.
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
