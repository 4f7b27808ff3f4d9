/*
 * Serves boards with their columns, projects and sprints, read from the site's records without
 * changing them. What a caller sees follows from the projects visible to them: the board list is
 * filtered by those, and each route for a single board goes through needBoard first. Lists are
 * filtered whole, then cut by offsetPageWithEnd, and just the entries of that page are turned into
 * replies.
 */
import { accountTime } from '../accountTime'
import { jiraRefusal } from '../refusal'
import type { Call, Routes } from '../site'
import type { SiteBoard, SiteSprint } from '../siteData'
import { needProject, visibleProjects } from './findRecords'
import { offsetPageWithEnd } from './offsetPage'
import { projectReply } from './records'

/**
 * One visible project is enough to see a board that spans several. A board that doesn't exist and
 * one whose projects are all hidden end in the same 404.
 */
export function needBoard(call: Call): SiteBoard {
  const keys = visibleProjects(call).map(({ key }) => key)
  const board = call.site.boards.find(({ id }) => String(id) === call.params.id)
  if (!board?.projectKeys.some(key => keys.includes(key))) {
    throw jiraRefusal(
      404,
      'The requested board cannot be viewed because it either does not exist or you do not have permission to view it.',
    )
  }
  return board
}

function boardReply(
  { site }: Call,
  { id, name, type, projectKeys, locationKey = projectKeys[0] }: SiteBoard,
): object {
  // The location is the board's locationKey or else its first project. If no project has that key,
  // the reply leaves "location" out instead of sending it empty.
  const project = site.projects.find(({ key }) => key === locationKey)
  return {
    id,
    self: `${site.url}/rest/agile/1.0/board/${id}`,
    name,
    type,
    ...(project
      ? {
          location: {
            projectId: Number(project.id),
            displayName: `${project.name} (${project.key})`,
            projectName: project.name,
            projectKey: project.key,
            projectTypeKey: project.typeKey ?? 'software',
            name: `${project.name} (${project.key})`,
          },
        }
      : {}),
  }
}

function sprintReply({ site, caller }: Call, sprint: SiteSprint): object {
  const { boardId, startDate, endDate, completeDate, ...rest } = sprint
  // A time that isn't set yields no entry, so a sprint without a completeDate has no such key in
  // its reply, rather than a null.
  const times = Object.entries({ startDate, endDate, completeDate }).flatMap(([name, utc]) =>
    utc ? [[name, accountTime(utc, caller?.timeZone ?? 'UTC', ':')]] : [],
  )
  return {
    ...rest,
    self: `${site.url}/rest/agile/1.0/sprint/${sprint.id}`,
    ...Object.fromEntries(times),
    originBoardId: boardId,
  }
}

export const boardRoutes: Routes = {
  'GET /rest/agile/1.0/board': call => {
    const wanted = call.query.get('projectKeyOrId')
    // A named project goes through needProject and narrows the list to its boards; otherwise the
    // boards of all visible projects count.
    const keys = wanted ? [needProject(call, wanted).key] : visibleProjects(call).map(({ key }) => key)
    const boards = call.site.boards.filter(({ projectKeys }) => projectKeys.some(key => keys.includes(key)))
    const page = offsetPageWithEnd(call, boards)
    return { body: { ...page, values: page.values.map(board => boardReply(call, board)) } }
  },

  'GET /rest/agile/1.0/board/{id}': call => ({ body: boardReply(call, needBoard(call)) }),

  'GET /rest/agile/1.0/board/{id}/configuration': call => {
    const { site } = call
    const board = needBoard(call)
    const status = (id: string) => ({ id, self: `${site.url}/rest/api/2/status/${id}` })
    // The filter's id is derived from the board's, so board 7 has filter "10007", and the address
    // in "self" is built from the same sum.
    return {
      body: {
        ...boardReply(call, board),
        filter: { id: String(10_000 + board.id), self: `${site.url}/rest/api/2/filter/${10_000 + board.id}` },
        columnConfig: {
          columns: board.columns.map(({ name, statusIds }) => ({ name, statuses: statusIds.map(status) })),
          constraintType: 'none',
        },
        ranking: { rankCustomFieldId: 10_019 },
      },
    }
  },

  'GET /rest/agile/1.0/board/{id}/project': call => {
    const { projectKeys } = needBoard(call)
    // Visibility is applied again here, because needBoard asks for just one visible project and
    // the others on the board may be hidden.
    const page = offsetPageWithEnd(
      call,
      visibleProjects(call).filter(({ key }) => projectKeys.includes(key)),
    )
    return { body: { ...page, values: page.values.map(project => projectReply(call.site, project)) } }
  },

  'GET /rest/agile/1.0/board/{id}/sprint': call => {
    const board = needBoard(call)
    // This is checked before any sprints are gathered, so such a board answers with a 400 and not
    // with an empty list.
    if (board.type === 'kanban' || board.sprintsOff)
      throw jiraRefusal(400, 'The board does not support sprints')
    const states = call.query.get('state')?.split(',') ?? ['closed', 'active', 'future']
    // A sprint that began on another board is listed here too, as soon as one of this board's issues lies in it.
    const used = new Set<number>()
    for (const { projectKey, sprintIds } of call.site.issues) {
      if (board.projectKeys.includes(projectKey)) for (const id of sprintIds) used.add(id)
    }
    // A sprint qualifies by its own board or by an issue, but must have a wanted state either way.
    // Filtering the site's list keeps its order and lists a sprint once even if both reasons hold.
    const own = call.site.sprints.filter(
      ({ id, boardId, state }) => states.includes(state) && (boardId === board.id || used.has(id)),
    )
    const page = offsetPageWithEnd(call, own)
    return { body: { ...page, values: page.values.map(sprint => sprintReply(call, sprint)) } }
  },
}
