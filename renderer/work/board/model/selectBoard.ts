import type { Board } from '../../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../../shared/jira/jiraTickets'

/** The chosen board, else the first that has columns, else the first. */
export function selectBoard(boards: readonly Board[], selectedBoardId?: string): Board | undefined {
  return (
    boards.find(board => board.id === selectedBoardId) ??
    boards.find(board => board.columns?.length) ??
    boards[0]
  )
}

/**
 * The tickets on a board, or all of them without a board. Where Jira's list of a board's tickets is missing or cut
 * short, these are the tickets of its project.
 */
export function getScopedBoardTickets(tickets: Ticket[], board?: Board): Ticket[] {
  if (!board) return tickets
  const { issueIds = [], issueIdsCapped, projectId } = board
  if (issueIds.length === 0 || issueIdsCapped) return tickets.filter(ticket => ticket.projectId === projectId)
  const onBoard = new Set(issueIds)
  return tickets.filter(ticket => onBoard.has(ticket.id))
}
