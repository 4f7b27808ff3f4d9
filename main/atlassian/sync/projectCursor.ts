import type { Project } from '../../../shared/jira/jiraProjects'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'

export const JIRA_SYNC_PAGE_SIZE = 100
/** What changed shortly before a cursor's time is read again. */
export const INCREMENTAL_SYNC_OVERLAP_MS = 1_800_000

/** How far a project's tickets are mirrored. */
export interface ProjectCursor {
  projectId: string
  projectKey: string
  /** When the last run began that read all newly updated tickets. */
  lastSyncedAt: string
  /** Tickets that were last updated before this time may still be missing. Absent once all are here. */
  backfillBefore?: string
  pageSize: number
  pagesSynced: number
  ticketsSynced: number
}

export const projectSyncScope = (projectId: string) => syncScopes.project + projectId

export function getProjectCursor(connectionId: string, projectId: string): ProjectCursor | undefined {
  return getSyncMetadata(connectionId, projectSyncScope(projectId))
}

/** A project's part in one run. */
export interface ProjectSync {
  project: Project
  startedAt: string
  /** When the run before it began. Absent in the project's first. */
  lastSyncedAt?: string
  /** Whether older tickets were still missing when the run began. */
  wasBackfilling: boolean
  backfillBefore?: string
  pagesSynced: number
  ticketsSynced: number
}

export function saveProjectCursor(connectionId: string, sync: ProjectSync): void {
  const { project, startedAt, backfillBefore, pagesSynced, ticketsSynced } = sync
  const cursor: ProjectCursor = {
    projectId: project.id,
    projectKey: project.key,
    lastSyncedAt: startedAt,
    backfillBefore,
    pageSize: JIRA_SYNC_PAGE_SIZE,
    pagesSynced,
    ticketsSynced,
  }
  saveSyncMetadata(connectionId, 'jira', projectSyncScope(project.id), cursor)
}
