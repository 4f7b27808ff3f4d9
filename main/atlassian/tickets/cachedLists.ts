import { filterBoardsByTicketMembership } from '../../../shared/jira/filterBoardsByTicketMembership'
import type { Board, BoardColumn, Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { ListTicketsInput, Ticket } from '../../../shared/jira/jiraTickets'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import { listSprintsFromDb } from '../../store/jira/sprints'
import { findLargestProjectId, listTicketProjects } from '../../store/jira/ticketProjects'
import { readTicketsFromDb } from '../../store/jira/tickets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import { type BoardMetadata, mapSelectedProjectBoardMetadata } from '../sync/boardRecords'

/** Newest update first. */
export async function listCachedJiraTickets({
  ofShownSpace,
  ...choice
}: ListTicketsInput = {}): Promise<Ticket[]> {
  const connection = findConnectionForActiveWorkspace('jira')
  if (!connection) return []
  const projectId = ofShownSpace ? findShownProjectId(connection.id) : undefined
  return readTicketsFromDb(connection.id, { ...choice, projectId })
}

/** The space that the user chose, or else the one with the most tickets. */
function findShownProjectId(connectionId: string): string | undefined {
  const { activeJiraSpaceId: chosenId } = getWorkspacePreferencesFromDb(getActiveWorkspaceId())
  const isListed = listProjectsFromDb(connectionId).some(({ id }) => id === chosenId)
  return isListed ? chosenId : findLargestProjectId(connectionId)
}

/** Active, then future, then closed ones. */
export function listCachedJiraSprints(): Sprint[] {
  return ofConnection(listSprintsFromDb)
}

/** Selected ones first. */
export function listCachedJiraProjects(): Project[] {
  return ofConnection(listProjectsFromDb)
}

/** Those of the selected projects, without boards that mostly show another project's tickets. */
export function listCachedJiraBoards(): Board[] {
  return mapSelectedProjectBoardMetadata((project, metadata) => {
    const boards = boardsOf(project, metadata)
    const tickets = listTicketProjects(boards.flatMap(({ issueIds = [] }) => issueIds))
    return filterBoardsByTicketMembership(boards, tickets, project.id)
  })
}

/** For each selected project, the columns of its first board that has any. */
export function listCachedJiraBoardColumns(): BoardColumn[] {
  return mapSelectedProjectBoardMetadata(
    (project, metadata) => boardsOf(project, metadata).find(({ columns }) => columns?.length)?.columns ?? [],
  )
}

/** Earlier versions stored boards without their project. */
function boardsOf(project: Project, metadata: BoardMetadata | undefined): Board[] {
  const projectId = metadata?.projectId ?? project.id
  return (metadata?.boards ?? []).map(board => ({ ...board, projectId: board.projectId || projectId }))
}

/** The store would take a missing connection for all of them. */
function ofConnection<Row>(list: (connectionId: string) => Row[]): Row[] {
  const connection = findConnectionForActiveWorkspace('jira')
  return connection ? list(connection.id) : []
}
