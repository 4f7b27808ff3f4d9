/*
 * Turns Jira's projects, boards, board columns and sprints into the shared records. The results
 * build on one another: boards and sprints take the mapped project, and a column takes the ids of
 * the mapped project and board, all of which already carry the connection's id. Jira's own `self`
 * address is preferred as a link, with one built from `baseUrl` as the fallback.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Board, BoardColumn, Project, Sprint } from '../../../shared/jira/jiraProjects'
import { utcTime } from '../../http/utcTime'
import { boardId, projectId, sprintId, statusId } from './recordIds'
import type { JiraBoard, JiraBoardColumn, JiraProject, JiraSprint } from './replies'
import { normalizeBoardType, normalizeSprintState } from './vocabularies'

export function mapProject(
  { id: connectionId, baseUrl = '' }: ConnectionSummary,
  project: JiraProject,
): Project {
  const { id, key, name, projectTypeKey, self } = project
  return {
    id: projectId(connectionId, id),
    source: { providerId: 'jira', externalId: id, url: self ?? `${baseUrl}/browse/${key}` },
    key,
    name,
    providerId: 'jira',
    projectTypeKey,
  }
}

export function mapBoard(
  { id: connectionId, baseUrl = '' }: ConnectionSummary,
  project: Project,
  board: JiraBoard,
): Board {
  const { id, name, type, self } = board
  const url = self ?? `${baseUrl}/jira/software/projects/${project.key}/boards/${id}`
  return {
    id: boardId(connectionId, id),
    source: { providerId: 'jira', externalId: String(id), url },
    projectId: project.id,
    name,
    type: normalizeBoardType(type),
  }
}

/**
 * A column's id comes from its position: the first of board `c:board:1` is `c:board:1:column:0`,
 * so after a reordering the same id stands for another column. `projectIdValue` must be the mapped
 * project's id, or the status ids won't match those of `mapIssueStatus`.
 */
export function mapBoardColumn(
  connectionId: string,
  projectIdValue: string,
  boardIdValue: string,
  column: JiraBoardColumn,
  index: number,
): BoardColumn {
  return {
    id: `${boardIdValue}:column:${index}`,
    boardId: boardIdValue,
    name: column.name,
    statusIds: (column.statuses ?? []).map(({ id }) => statusId(connectionId, projectIdValue, id)),
  }
}

/**
 * The id doesn't contain the project, so a sprint read for two projects gets the same id with a
 * different `projectId`.
 */
export function mapSprint(
  { id: connectionId, baseUrl = '' }: ConnectionSummary,
  project: Project,
  sprint: JiraSprint,
): Sprint {
  const { id, name, state, self, startDate, endDate, goal } = sprint
  return {
    id: sprintId(connectionId, id),
    source: {
      providerId: 'jira',
      externalId: String(id),
      url: self ?? `${baseUrl}/rest/agile/1.0/sprint/${id}`,
    },
    projectId: project.id,
    name,
    state: normalizeSprintState(state),
    startsAt: utcTime(startDate),
    endsAt: utcTime(endDate),
    goal: goal ?? undefined,
  }
}
