import { DAY_MS } from '../../../shared/dayMs'
import type { Board, Project, Sprint } from '../../../shared/jira/jiraProjects'
import { failedWith } from '../../http/errors'
import { deleteMissingSprintsForProject, upsertSprints } from '../../store/jira/sprints'
import { isRecent } from '../../sync/isRecent'
import { store, warnOfFailure, workOn } from '../../sync/run'
import { getJiraBoardConfiguration, listJiraBoards, listJiraSprintsForBoard } from '../jira/boards'
import { type BoardMetadata, getBoardMetadata, saveBoardMetadata } from './boardRecords'
import { type JiraSyncRun, report } from './jiraRun'

/** How long the columns of a project's boards count as known. */
const BOARD_CONFIG_TTL_MS = DAY_MS

interface ProjectBoards {
  boards: Board[]
  sprints: Sprint[]
}

/**
 * Reads the boards and sprints of all projects. One whose boards can't be listed has none in this run, and what is
 * stored of them stays.
 */
export async function syncBoardsAndSprints(run: JiraSyncRun): Promise<ProjectBoards> {
  const lists = await workOn(run, run.selectedProjects, async project => {
    const { id: projectId, key } = project
    const message = `Syncing boards and sprints for ${key}`
    report(run, { phase: 'sprints', message, projectId, setupTick: true })
    try {
      return { project, boards: await listJiraBoards(run, project) }
    } catch (error) {
      // Sites without Jira Software answer HTTP 403, which is no failure.
      if (!failedWith(error, 403)) warnOfFailure(run, `${key}: board/sprint sync failed`, error)
      return undefined
    }
  })
  const listed = lists.filter(list => list !== undefined)
  const synced = await workOn(run, assignBoardsToProjects(run, listed), async ({ project, boards }) => {
    const configured = await syncBoards(run, project, boards)
    return { boards: configured, sprints: await syncSprints(run, project, configured) }
  })
  const found = synced.filter(project => project !== undefined)
  return {
    boards: found.flatMap(({ boards }) => boards),
    sprints: found.flatMap(({ sprints }) => sprints),
  }
}

interface ListedBoards {
  project: Project
  boards: Board[]
}

/**
 * Leaves each board with one project only. A board that lies in no project is listed for all whose tickets it shows. It
 * stays with the project that has it here, or it would wander between them with its sprints. A new one goes to the
 * first.
 */
function assignBoardsToProjects({ connection }: JiraSyncRun, lists: readonly ListedBoards[]): ListedBoards[] {
  const owners = new Map<string, string>()
  for (const { project, boards } of lists) {
    for (const { id } of boards) {
      const isHere = () => getBoardMetadata(connection.id, project.id)?.boards.some(board => board.id === id)
      if (!owners.has(id) || isHere()) owners.set(id, project.id)
    }
  }
  return lists.map(({ project, boards }) => ({
    project,
    boards: boards.filter(({ id }) => owners.get(id) === project.id),
  }))
}

async function syncBoards(run: JiraSyncRun, project: Project, listed: readonly Board[]): Promise<Board[]> {
  const { id: projectId, key: projectKey } = project
  const stored = getBoardMetadata(run.connection.id, projectId)
  const configuredAt = stored?.configuredAt ?? stored?.syncedAt
  const areColumnsFresh = isRecent(configuredAt, BOARD_CONFIG_TTL_MS)
  const configured = await Promise.all(
    listed.map(board => {
      const before = stored?.boards.find(({ id }) => id === board.id)
      return before && areColumnsFresh ? before : configureBoard(run, project, board, before)
    }),
  )
  const boards = configured.filter(board => board !== undefined)
  const syncedAt = new Date().toISOString()
  const metadata: BoardMetadata = {
    projectId,
    projectKey,
    boards,
    syncedAt,
    configuredAt: areColumnsFresh ? configuredAt : syncedAt,
  }
  await store(run, connectionId => saveBoardMetadata(connectionId, metadata))
  return boards
}

/**
 * Reads a board with its columns. Jira also lists boards that it won't show, such as those whose filter is private.
 * Such a board stays as it was before, if it was here.
 */
async function configureBoard(
  run: JiraSyncRun,
  project: Project,
  board: Board,
  before: Board | undefined,
): Promise<Board | undefined> {
  try {
    const configured = await getJiraBoardConfiguration(run, project, board)
    const { issueIds, issueIdsCapped } = before ?? {}
    return { ...configured, ...(issueIds && { issueIds, issueIdsCapped }) }
  } catch (error) {
    warnOfFailure(run, `${board.name}: board sync failed`, error)
    return before
  }
}

/**
 * Reads the sprints of a project's boards. Sprints that no board has any more are deleted if all boards told theirs.
 */
async function syncSprints(run: JiraSyncRun, project: Project, boards: readonly Board[]): Promise<Sprint[]> {
  const lists = await Promise.all(boards.map(board => listSprints(run, project, board)))
  const listed = lists.flatMap(sprints => sprints ?? [])
  const sprints = [...new Map(listed.map(sprint => [sprint.id, sprint])).values()]
  const removed = await store(run, connectionId => {
    upsertSprints(connectionId, sprints)
    const ids = new Set(sprints.map(({ id }) => id))
    return lists.includes(undefined) ? 0 : deleteMissingSprintsForProject(connectionId, project.id, ids)
  })
  if (removed > 0)
    run.warnings.push(`${project.key}: removed ${removed} cached sprints no longer owned by this space.`)
  return sprints
}

/**
 * Lists a board's sprints, or returns nothing after a failure. Boards of team-managed projects have sprints only where
 * the team wants them, and answer HTTP 400 otherwise.
 */
async function listSprints(run: JiraSyncRun, project: Project, board: Board): Promise<Sprint[] | undefined> {
  if (board.type !== 'scrum' && board.type !== 'simple') return []
  try {
    return await listJiraSprintsForBoard(run, project, board)
  } catch (error) {
    if (board.type === 'simple' && failedWith(error, 400)) return []
    warnOfFailure(run, `${board.name}: sprint sync failed`, error)
    return undefined
  }
}
