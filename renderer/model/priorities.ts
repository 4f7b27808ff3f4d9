/*
 * One table of labels serves both the choices of the priority filter and the text for a single
 * priority, and a ticket without a priority goes under the id "none" throughout.
 */
import type { Ticket, TicketPriority } from '../../shared/jira/jiraTickets'

export const NO_PRIORITY_ID = 'none'

type PriorityChoice = TicketPriority | typeof NO_PRIORITY_ID

const LABELS: Record<PriorityChoice, string> = {
  highest: 'Highest',
  high: 'High',
  medium: 'Medium',
  low: 'Low',
  lowest: 'Lowest',
  none: 'No priority',
}

/**
 * Follows the order in which LABELS is written, so moving a line there moves the choice as well.
 */
export const boardPriorityFilterOptions = Object.entries(LABELS).map(([id, label]) => ({
  id: id as PriorityChoice,
  label,
}))

export function boardPriorityLabel(priority: TicketPriority | undefined): string {
  return LABELS[priority ?? NO_PRIORITY_ID]
}

/** Leaves the tickets with the chosen priorities. When none is chosen, all tickets stay. */
export function filterTicketsByPriorities(tickets: Ticket[], priorityIds: ReadonlySet<string>): Ticket[] {
  if (priorityIds.size === 0) return tickets
  return tickets.filter(({ priority }) => priorityIds.has(priority ?? NO_PRIORITY_ID))
}
