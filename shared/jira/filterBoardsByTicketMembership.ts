import type { Board } from './jiraProjects'
import type { Ticket } from './jiraTickets'

/**
 * Jira lists a board under every project that its filter touches. It counts as the project's own when at
 * least half of the tickets that we know of it are the project's, or when we know none.
 */
export function filterBoardsByTicketMembership<Listed extends Pick<Board, 'issueIds'>>(
  boards: Listed[],
  tickets: readonly Pick<Ticket, 'id' | 'projectId'>[],
  projectId: string | undefined,
): Listed[] {
  if (!projectId) return boards
  const listed = new Set(boards.flatMap(({ issueIds = [] }) => issueIds))
  const projectOf = new Map(
    tickets.filter(({ id }) => listed.has(id)).map(ticket => [ticket.id, ticket.projectId]),
  )
  return boards.filter(({ issueIds = [] }) => {
    const known = issueIds.map(id => projectOf.get(id)).filter(project => project !== undefined)
    const own = known.filter(project => project === projectId).length
    return known.length === 0 || (own > 0 && own >= known.length - own)
  })
}
