import type { ConnectionSummary } from '../../../shared/connections'
import type { Board, Project, Sprint } from '../../../shared/jiraProjects'
import type { AccessSource } from '../../requests/accessSource'
import { jiraRequest } from './jiraRequest'
import { mapBoard, mapBoardColumn, mapSprint } from './mapProject'
import { listJiraOffsetValues } from './offsetPages'
import type { JiraBoard, JiraBoardColumn, JiraSprint } from './replies'

/** Without those that only borrow the project's issues. */
export async function listJiraBoards(
  connection: ConnectionSummary,
  access: AccessSource,
  project: Project,
): Promise<Board[]> {
  const query = `projectKeyOrId=${encodeURIComponent(project.key)}`
  const boards = await listJiraOffsetValues<JiraBoard>(
    connection,
    access,
    (startAt, pageSize) => `/rest/agile/1.0/board?${query}&maxResults=${pageSize}&startAt=${startAt}`,
  )
  return boards
    .filter(board => isJiraBoardInProjectScope(board, project.key))
    .map(board => mapBoard(connection, project, board))
}

function isJiraBoardInProjectScope({ location }: JiraBoard, projectKey: string): boolean {
  return !location?.projectKey || location.projectKey.toLowerCase() === projectKey.toLowerCase()
}

/** Without those that began on another board. A board that has no sprints answers HTTP 400. */
export async function listJiraSprintsForBoard(
  connection: ConnectionSummary,
  access: AccessSource,
  project: Project,
  board: Board,
): Promise<Sprint[]> {
  const { externalId } = board.source
  const path = `/rest/agile/1.0/board/${encodeURIComponent(externalId)}/sprint?state=active,future,closed`
  const sprints = await listJiraOffsetValues<JiraSprint>(
    connection,
    access,
    (startAt, pageSize) => `${path}&maxResults=${pageSize}&startAt=${startAt}`,
  )
  return sprints
    .filter(sprint => isJiraSprintInBoardScope(sprint, externalId))
    .map(sprint => mapSprint(connection, project, sprint))
}

function isJiraSprintInBoardScope({ originBoardId = null }: JiraSprint, boardExternalId: string): boolean {
  return originBoardId === null || String(originBoardId) === boardExternalId
}

interface BoardConfiguration {
  name?: string
  columnConfig?: { columns?: JiraBoardColumn[] }
}

/** The board with its columns. */
export async function getJiraBoardConfiguration(
  connection: ConnectionSummary,
  access: AccessSource,
  project: Project,
  board: Board,
): Promise<Board> {
  const path = `/rest/agile/1.0/board/${encodeURIComponent(board.source.externalId)}/configuration`
  const { name, columnConfig } = await jiraRequest<BoardConfiguration>(connection, access, path)
  const columns = (columnConfig?.columns ?? []).map((column, index) =>
    mapBoardColumn(connection.id, project.id, board.id, column, index),
  )
  return { ...board, name: name || board.name, columns }
}
