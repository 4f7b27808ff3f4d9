/*
 * Pages through the tickets that each board shows, merges their ids into copies of the boards, and
 * later writes those boards into the stored record of each selected project. Reading stores
 * nothing: the boards it returns have to be passed on to the saving function. Both share the run,
 * which carries the page count, the warnings and the request to stop.
 */
import type { Board } from '../../../shared/jira/jiraProjects'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { getTicketFromDb } from '../../store/jira/tickets'
import { stopIfAsked, store, warnOfFailure, workOn } from '../../sync/run'
import { listJiraBoardIssueIdsPage, type PageStart } from '../jira/issueLists'
import { getBoardMetadata, saveBoardMetadata } from './boardRecords'
import { type JiraSyncRun, report } from './jiraRun'
import { SEARCH_LAG_MS } from './ticketPage'

const JIRA_BOARD_ISSUE_PAGE_SIZE = 50
/**
 * With pages of 50, one run reads up to 150 ids for a board.
 */
const MAX_BOARD_ISSUE_PAGES_PER_BOARD = 3

/** Reads which tickets the boards show. A board that can't be read to its end, or to the limit, keeps those it had. */
export async function syncBoardIssuePages(run: JiraSyncRun, boards: readonly Board[]): Promise<Board[]> {
  const read = await workOn(run, boards, async board => {
    try {
      return { ...board, ...(await readBoardIssueIds(run, board)) }
    } catch (error) {
      warnOfFailure(run, `${board.name}: board issue sync failed`, error)
      return board
    }
  })
  // A board without a result stays as it was passed in, so the order and number of boards never
  // change.
  return boards.map((board, index) => read[index] ?? board)
}

async function readBoardIssueIds(
  run: JiraSyncRun,
  board: Board,
): Promise<Pick<Board, 'issueIds' | 'issueIdsCapped'>> {
  const issueIds = new Set<string>()
  let startAt: PageStart = 0
  for (let pages = 1; ; pages += 1) {
    stopIfAsked(run)
    report(run, { phase: 'tickets', message: `Syncing ${board.name} board issues` })
    const page = await listJiraBoardIssueIdsPage(run, board, startAt, JIRA_BOARD_ISSUE_PAGE_SIZE)
    for (const id of page.issueIds) issueIds.add(id)
    run.pagesSynced += 1
    // Three full pages with nothing after them are complete; 151 tickets leave a next page and
    // make the list capped.
    if (page.nextStartAt === undefined || pages === MAX_BOARD_ISSUE_PAGES_PER_BOARD) {
      const unlisted = (board.issueIds ?? []).filter(id => !issueIds.has(id))
      return {
        issueIds: [...issueIds, ...unlisted.filter(id => isNew(run, id))],
        issueIdsCapped: page.nextStartAt !== undefined,
      }
    }
    startAt = page.nextStartAt
  }
}

/** Whether a ticket is so new that Jira's lists may not know of it yet. */
function isNew(run: JiraSyncRun, ticketId: string): boolean {
  const createdAt = getTicketFromDb(ticketId)?.createdAt
  // A ticket that isn't in the database counts as not new, so its id is dropped.
  return !!createdAt && createdAt > subtractOverlap(serviceTime(run), SEARCH_LAG_MS)
}

export async function saveBoardMembershipMetadata(run: JiraSyncRun, boards: readonly Board[]): Promise<void> {
  const syncedAt = new Date().toISOString()
  await store(run, connectionId => {
    for (const { id } of run.selectedProjects) {
      const stored = getBoardMetadata(connectionId, id)
      const ofProject = boards.filter(({ projectId }) => projectId === id)
      // No boards here may just mean that listing them failed, so the stored ones stay.
      if (stored && ofProject.length)
        saveBoardMetadata(connectionId, { ...stored, boards: ofProject, syncedAt })
    }
  })
}
