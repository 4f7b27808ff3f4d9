import type { Board, BoardColumn } from '../../../../shared/jira/jiraProjects'
import type { Ticket, TicketEditMetadata } from '../../../../shared/jira/jiraTickets'
import { fallbackBoardStatuses, groupTicketsByStatus } from '../../../model/statusGroups'
import { getScopedBoardTickets } from './selectBoard'

export interface BoardColumnView {
  id: string
  label: string
  /** The statuses that a ticket dropped here can get. A column that stands for a category of statuses has none. */
  statusIds: string[]
  tickets: Ticket[]
}

/** The board's own columns that have statuses. If there are none, a column for each category of statuses. */
export function buildBoardColumnViews(
  tickets: Ticket[],
  board: Board | undefined,
  fallbackColumns: readonly BoardColumn[],
): BoardColumnView[] {
  const onBoard = getScopedBoardTickets(tickets, board)
  const configured = (board?.columns ?? fallbackColumns).filter(({ statusIds }) => statusIds.length > 0)
  if (configured.length > 0)
    return configured.map(({ id, name, statusIds }) => ({
      id,
      label: name,
      statusIds,
      tickets: onBoard.filter(({ status }) => statusIds.includes(status.id)),
    }))
  const groups = groupTicketsByStatus(onBoard)
  return fallbackBoardStatuses.map(({ id, label }) => ({ id, label, statusIds: [], tickets: groups[id] }))
}

/** Whether a ticket dropped on a column has to change its status. */
export function shouldRequestColumnMove(
  ticket: Ticket | undefined,
  targetStatusIds: readonly string[],
): ticket is Ticket {
  return !!ticket && targetStatusIds.length > 0 && !targetStatusIds.includes(ticket.status.id)
}

export function filterTransitionsByTargetStatusIds(
  metadata: TicketEditMetadata | undefined,
  targetStatusIds: readonly string[] = [],
): TicketEditMetadata['transitionOptions'] {
  const transitions = metadata?.transitionOptions ?? []
  if (targetStatusIds.length === 0) return transitions
  return transitions.filter(({ to }) => targetStatusIds.includes(to.id))
}
