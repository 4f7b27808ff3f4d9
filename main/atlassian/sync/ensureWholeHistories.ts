import { DAY_MS } from '../../../shared/dayMs'
import { subtractOverlap } from '../../http/subtractOverlap'
import { inTransaction } from '../../store/database'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import {
  deleteSyncMetadataByScopePrefix,
  getSyncMetadata,
  saveSyncMetadata,
} from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { changelogSyncScope, type HistoryCursor } from './historyCursor'

/**
 * The record that is there once tickets are read with the sprints that they were in, and their histories for 180 days.
 */
const WHOLE_HISTORIES_SCOPE = 'whole-histories'
const EARLIER_LOOKBACK_MS = 120 * DAY_MS

/**
 * Has all tickets and histories read again, once: earlier versions read histories back for 120 days only, and kept no
 * sprint that a ticket had left. What is here stays until then, and so does the time since which it is known.
 */
export function ensureWholeHistories(connectionId: string): void {
  if (getSyncMetadata(connectionId, WHOLE_HISTORIES_SCOPE)) return
  inTransaction(() => {
    const cursors = listProjectsFromDb(connectionId).flatMap(({ id, key }) => {
      const { lastSyncedAt } = getSyncMetadata<HistoryCursor>(connectionId, changelogSyncScope(id)) ?? {}
      if (!lastSyncedAt) return []
      const historySince = subtractOverlap(lastSyncedAt, EARLIER_LOOKBACK_MS)
      return { projectId: id, projectKey: key, historySince }
    })
    deleteSyncMetadataByScopePrefix(connectionId, syncScopes.project)
    deleteSyncMetadataByScopePrefix(connectionId, syncScopes.histories)
    for (const cursor of cursors)
      saveSyncMetadata(connectionId, 'jira', changelogSyncScope(cursor.projectId), cursor)
    saveSyncMetadata(connectionId, 'jira', WHOLE_HISTORIES_SCOPE, {})
  })
}
