import type { Board } from '../../../../shared/jiraProjects'
import type { Ticket } from '../../../../shared/jiraTickets'

/** A sync reads no more of a board's tickets, so a list of this length may have been cut off. */
const MOST_STORED_ISSUE_IDS = 150

/** The chosen board, else the first that has columns. */
export function selectBoard(boards: readonly Board[], selectedBoardId?: string): Board | undefined {
  return (
    boards.find(board => board.id === selectedBoardId) ??
    boards.find(board => board.columns?.length) ??
    boards[0]
  )
}

/** The tickets on a board; without a board, all of them. */
export function getScopedBoardTickets(tickets: Ticket[], board?: Board): Ticket[] {
  if (!board) return tickets
  const { issueIds = [], projectId } = board
  if (issueIds.length === 0 || issueIds.length >= MOST_STORED_ISSUE_IDS)
    return tickets.filter(ticket => ticket.projectId === projectId)
  const onBoard = new Set(issueIds)
  return tickets.filter(ticket => onBoard.has(ticket.id))
}
