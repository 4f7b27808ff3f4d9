import type { Board, Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { jiraRequest } from './jiraRequest'
import { mapBoard, mapBoardColumn, mapSprint } from './mapProject'
import { listJiraOffsetValues } from './offsetPages'
import type { JiraBoard, JiraBoardColumn, JiraSprint } from './replies'

/** Lists the project's boards, without those of other projects that show its issues too. */
export async function listJiraBoards(site: Site, project: Project): Promise<Board[]> {
  const query = `projectKeyOrId=${encodeURIComponent(project.key)}`
  const boards = await listJiraOffsetValues<JiraBoard>(
    site,
    (startAt, pageSize) => `/rest/agile/1.0/board?${query}&maxResults=${pageSize}&startAt=${startAt}`,
  )
  return boards
    .filter(board => isJiraBoardInProjectScope(board, project.key))
    .map(board => mapBoard(site.connection, project, board))
}

function isJiraBoardInProjectScope({ location }: JiraBoard, projectKey: string): boolean {
  return !location?.projectKey || location.projectKey.toLowerCase() === projectKey.toLowerCase()
}

/**
 * Lists the board's sprints, without those that began on another board. If that board was deleted, its sprints count: a
 * team that replaced its board goes on with the sprint it is in. A board that has no sprints answers HTTP 400.
 */
export async function listJiraSprintsForBoard(site: Site, project: Project, board: Board): Promise<Sprint[]> {
  const { externalId } = board.source
  const path = `/rest/agile/1.0/board/${encodeURIComponent(externalId)}/sprint?state=active,future,closed`
  const sprints = await listJiraOffsetValues<JiraSprint>(
    site,
    (startAt, pageSize) => `${path}&maxResults=${pageSize}&startAt=${startAt}`,
  )
  const origins = sprints
    .filter(({ state }) => state !== 'closed')
    .map(({ originBoardId }) => String(originBoardId ?? externalId))
  const kept = new Set([externalId])
  for (const origin of new Set(origins)) {
    if (origin !== externalId && (await isBoardGone(site, origin))) kept.add(origin)
  }
  return sprints
    .filter(({ originBoardId }) => kept.has(String(originBoardId ?? externalId)))
    .map(sprint => mapSprint(site.connection, project, sprint))
}

async function isBoardGone(site: Site, boardExternalId: string): Promise<boolean> {
  try {
    await jiraRequest(site, `/rest/agile/1.0/board/${encodeURIComponent(boardExternalId)}`)
    return false
  } catch (error) {
    if (failedWith(error, 404)) return true
    throw error
  }
}

interface BoardConfiguration {
  name?: string
  columnConfig?: { columns?: JiraBoardColumn[] }
}

/** Reads the board with its columns. */
export async function getJiraBoardConfiguration(site: Site, project: Project, board: Board): Promise<Board> {
  const path = `/rest/agile/1.0/board/${encodeURIComponent(board.source.externalId)}/configuration`
  const { name, columnConfig } = await jiraRequest<BoardConfiguration>(site, path)
  const columns = (columnConfig?.columns ?? []).map((column, index) =>
    mapBoardColumn(site.connection.id, project.id, board.id, column, index),
  )
  return { ...board, name: name || board.name, columns }
}
