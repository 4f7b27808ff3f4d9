/*
 * Holds the state that one Jira sync run carries, and turns it into progress messages.
 * `beginJiraRun` adds empty counters and collections to a general run, and `report` reads them
 * anew at each call. So the counters and `selectedProjects` must be up to date before a step
 * reports, or the message shows the old numbers.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraSyncChanges, JiraSyncProgress } from '../../../shared/jira/jiraSync'
import { beginRun, type SyncRun } from '../../sync/run'
import type { SyncCancellation } from '../../sync/syncRegistry'
import { resolveAtlassianReadAccess } from '../readAccess'
import { createSyncProgressReporter, type SyncProgressReporter } from './progressReporter'

export interface JiraSyncRun extends SyncRun {
  readonly progress: SyncProgressReporter
  selectedProjects: Project[]
  /** How many tickets each project had when the run began, by its id and Jira's estimate. */
  readonly ticketCounts: Map<string, number>
  pagesSynced: number
  ticketsSynced: number
}

export function beginJiraRun(
  connection: ConnectionSummary,
  cancellation: SyncCancellation,
  onProgress?: (progress: JiraSyncProgress) => void,
): JiraSyncRun {
  // Takes the connection as an argument, so access is resolved for the one handed in, not for the
  // one the run began with.
  const resolveAccess = (current: ConnectionSummary) => resolveAtlassianReadAccess(current, 'jira-read')
  return beginRun(connection, resolveAccess, cancellation, {
    progress: createSyncProgressReporter(onProgress),
    selectedProjects: [],
    ticketCounts: new Map(),
    pagesSynced: 0,
    ticketsSynced: 0,
  })
}

interface RunReport {
  phase: JiraSyncProgress['phase']
  message: string
  /** The id of the project that the message is about. */
  projectId?: string
  /** Whether a step of the setup is done. */
  setupTick?: boolean
  changes?: JiraSyncChanges
}

export function report(run: JiraSyncRun, { phase, message, projectId, setupTick, changes }: RunReport): void {
  const { pagesSynced, ticketsSynced, selectedProjects } = run
  // Without a `projectId`, or with one that isn't selected, this is -1 and the key below is
  // undefined, so key and index are left out. The second of five selected projects gives
  // `projectIndex` 2 and `projectTotal` 5.
  const index = selectedProjects.findIndex(({ id }) => id === projectId)
  const projectKey = selectedProjects[index]?.key
  run.progress.report(
    {
      phase,
      message,
      ...(projectKey !== undefined && { projectKey, projectIndex: index + 1 }),
      ...(projectId !== undefined && { projectTotal: selectedProjects.length }),
      pagesSynced,
      ticketsSynced,
      ...changes,
    },
    { setupTick },
  )
}
