import type { Board, Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listSelectedProjectsFromDb } from '../../store/jira/jiraProjects'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'

/** The boards of a project, which have no table of their own. */
export interface BoardMetadata {
  projectId: string
  projectKey: string
  /** The project's boards in Jira's order. */
  boards: Board[]
  syncedAt: string
  /** When the boards' columns were last read. Absent where an earlier version wrote the record. */
  configuredAt?: string
}

export const boardSyncScope = (projectId: string) => syncScopes.boards + projectId

export function getBoardMetadata(connectionId: string, projectId: string): BoardMetadata | undefined {
  return getSyncMetadata(connectionId, boardSyncScope(projectId))
}

export function saveBoardMetadata(connectionId: string, metadata: BoardMetadata): void {
  saveSyncMetadata(connectionId, 'jira', boardSyncScope(metadata.projectId), metadata)
}

/**
 * Puts a new ticket on every board of its project, until a sync reads again which tickets they show. That may take a
 * while, since a ticket that is here already is no news. A board without a list shows all of its project's tickets
 * anyway.
 */
export function addToBoards(connectionId: string, { id, projectId }: Pick<Ticket, 'id' | 'projectId'>): void {
  const stored = getBoardMetadata(connectionId, projectId)
  if (!stored) return
  const boards = stored.boards.map(board =>
    board.issueIds?.length ? { ...board, issueIds: [...new Set([...board.issueIds, id])] } : board,
  )
  saveBoardMetadata(connectionId, { ...stored, boards })
}

/** Passes the boards of each selected project in the active workspace to `mapProject`, and joins what it returns. */
export function mapSelectedProjectBoardMetadata<Found>(
  mapProject: (project: Project, metadata: BoardMetadata | undefined) => Found[],
): Found[] {
  const connection = findConnectionForActiveWorkspace('jira')
  if (!connection) return []
  return listSelectedProjectsFromDb(connection.id).flatMap(project =>
    mapProject(project, getBoardMetadata(connection.id, project.id)),
  )
}
