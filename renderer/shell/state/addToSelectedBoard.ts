import type { Board } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { AppState } from './appState'

/**
 * A board lists its tickets as of its last sync; without this, a newer one of its project would not show. A
 * board without a list shows all of its project's tickets, and must go on doing so.
 */
export function addToSelectedBoard({ boards, selectedBoardId }: AppState, ticket: Ticket): Board[] {
  return boards.map(board => {
    const { id, projectId, issueIds = [] } = board
    const listed = issueIds.length === 0 || issueIds.includes(ticket.id)
    if (id !== selectedBoardId || projectId !== ticket.projectId || listed) return board
    return { ...board, issueIds: [...issueIds, ticket.id] }
  })
}
