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

/** The tickets that are stored, the most recently updated first. */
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

/** The sprints that are stored: active ones, then future, then closed ones. */
export function listCachedJiraSprints(): Sprint[] {
  return ofConnection(listSprintsFromDb)
}

/** The projects that are stored, the selected ones first. */
export function listCachedJiraProjects(): Project[] {
  return ofConnection(listProjectsFromDb)
}

/** The boards of the selected projects, without those that mostly show another project's tickets. */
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

/** The stored boards of a project. Earlier versions stored them without its id, which is added here. */
function boardsOf(project: Project, metadata: BoardMetadata | undefined): Board[] {
  const projectId = metadata?.projectId ?? project.id
  return (metadata?.boards ?? []).map(board => ({ ...board, projectId: board.projectId || projectId }))
}

/** Lists what belongs to the workspace's connection. Without one, the store would list what belongs to any. */
function ofConnection<Row>(list: (connectionId: string) => Row[]): Row[] {
  const connection = findConnectionForActiveWorkspace('jira')
  return connection ? list(connection.id) : []
}
