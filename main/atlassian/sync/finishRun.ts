import type { ConnectionSummary } from '../../../shared/connections/connections'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import { saveSyncMetadata } from '../../store/sync/syncMetadata'
import { store } from '../../sync/run'
import type { JiraSyncRun } from './jiraRun'
import { JIRA_SYNC_PAGE_SIZE } from './projectCursor'
import { MAX_INITIAL_SYNC_PAGES_PER_PROJECT } from './projectTickets'

/** The record that is there since a connection's first sync ended. */
export const INITIAL_SYNC_SCOPE = 'initial-ticket-sync'

/** Notes the end of a run, and returns the connection as it is stored then. */
export async function finalizeJiraSyncMetadata(run: JiraSyncRun): Promise<ConnectionSummary> {
  const { selectedProjects, pagesSynced, ticketsSynced, cancelled } = run
  const syncedAt = new Date().toISOString()
  await store(run, connectionId => {
    setConnectionLastSyncedAt(connectionId, syncedAt)
    saveSyncMetadata(connectionId, 'jira', INITIAL_SYNC_SCOPE, {
      selectedProjectKeys: selectedProjects.map(({ key }) => key),
      pageSize: JIRA_SYNC_PAGE_SIZE,
      maxPagesPerProject: MAX_INITIAL_SYNC_PAGES_PER_PROJECT,
      pagesSynced,
      ticketsSynced,
      cancelled,
      syncedAt,
    })
  })
  return { ...run.connection, lastSyncedAt: syncedAt }
}
