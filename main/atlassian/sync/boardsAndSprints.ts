import type { Board, Project, Sprint } from '../../../shared/jiraProjects'
import { deleteMissingSprintsForProject, upsertSprints } from '../../store/sprints'
import { failedStatus } from '../atlassianRequest'
import { getJiraBoardConfiguration, listJiraBoards, listJiraSprintsForBoard } from '../jira/boards'
import { type BoardMetadata, getBoardMetadata, saveBoardMetadata } from './boardRecords'
import { type JiraSyncRun, report, store, warnOfFailure, workOn } from './syncRun'

const BOARD_CONFIG_TTL_MS = 86_400_000

interface ProjectBoards {
  boards: Board[]
  sprints: Sprint[]
}

/** A project whose boards can't be read has none in this run; what is stored of them stays. */
export async function syncBoardsAndSprints(run: JiraSyncRun): Promise<ProjectBoards> {
  const claimed = new Set<string>()
  const synced = await workOn(run, run.selectedProjects, async project => {
    const { id: projectId, key } = project
    report(run, {
      phase: 'sprints',
      message: `Syncing boards and sprints for ${key}`,
      projectId,
      setupTick: true,
    })
    try {
      const boards = await syncBoards(run, project, claimed)
      return { boards, sprints: await syncSprints(run, project, boards) }
    } catch (error) {
      warnOfFailure(run, `${key}: board/sprint sync failed`, error)
      return undefined
    }
  })
  const found = synced.filter(project => project !== undefined)
  return {
    boards: found.flatMap(({ boards }) => boards),
    sprints: found.flatMap(({ sprints }) => sprints),
  }
}

/** A board that several projects list belongs to the one whose list arrives first. */
async function syncBoards(run: JiraSyncRun, project: Project, claimed: Set<string>): Promise<Board[]> {
  const { id: projectId, key: projectKey } = project
  const stored = getBoardMetadata(run.connection.id, projectId)
  const listed = (await listJiraBoards(run.connection, run.access, project)).filter(
    ({ source: { externalId } }) => !claimed.has(externalId),
  )
  for (const { source } of listed) claimed.add(source.externalId)

  const known = new Map(stored?.boards.map(board => [board.source.externalId, board]))
  const configuredAt = stored?.configuredAt ?? stored?.syncedAt
  const mayLend = isFresh(configuredAt)
  const boards = await Promise.all(
    listed.map(async board => {
      const before = known.get(board.source.externalId)
      if (before && mayLend) return before
      const configured = await getJiraBoardConfiguration(run.connection, run.access, project, board)
      return { ...configured, ...(before?.issueIds && { issueIds: before.issueIds }) }
    }),
  )
  const syncedAt = new Date().toISOString()
  const metadata: BoardMetadata = {
    projectId,
    projectKey,
    boards,
    syncedAt,
    configuredAt: mayLend ? configuredAt : syncedAt,
  }
  await store(run, connectionId => saveBoardMetadata(connectionId, metadata))
  return boards
}

function isFresh(configuredAt: string | undefined): boolean {
  return !!configuredAt && Date.now() - Date.parse(configuredAt) < BOARD_CONFIG_TTL_MS
}

async function syncSprints(run: JiraSyncRun, project: Project, boards: readonly Board[]): Promise<Sprint[]> {
  const lists = await Promise.all(boards.map(board => listSprints(run, project, board)))
  const sprints = [...new Map(lists.flat().map(sprint => [sprint.id, sprint])).values()]
  const removed = await store(run, connectionId => {
    upsertSprints(connectionId, sprints)
    return deleteMissingSprintsForProject(connectionId, project.id, new Set(sprints.map(({ id }) => id)))
  })
  if (removed > 0)
    run.warnings.push(`${project.key}: removed ${removed} cached sprints no longer owned by this space.`)
  return sprints
}

/** The boards of team-managed projects have sprints only where the team wants them; the others answer HTTP 400. */
async function listSprints(run: JiraSyncRun, project: Project, board: Board): Promise<Sprint[]> {
  if (board.type !== 'scrum' && board.type !== 'simple') return []
  try {
    return await listJiraSprintsForBoard(run.connection, run.access, project, board)
  } catch (error) {
    if (board.type === 'simple' && failedStatus(error) === 400) return []
    throw error
  }
}
