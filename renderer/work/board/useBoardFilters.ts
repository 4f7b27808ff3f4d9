/*
 * Holds the three filters of the board in one state and derives the visible tickets from it. Each
 * handler changes one filter through `change` and leaves the others as they are.
 */
import { useMemo } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { useStateOf } from '../../foundation/useStateOf'
import { filterTicketsByAssignees } from '../../model/assignees'
import { filterTicketsByPriorities } from '../../model/priorities'
import { toggleSetValue } from '../../model/toggleSetValue'
import { filterTicketsByQuery } from './model/filterTicketsByQuery'

/**
 * These sets are the starting value for each board and are handed out again when priorities are
 * cleared, so they must never be mutated.
 */
const NO_FILTERS = {
  assigneeIds: new Set<string>() as ReadonlySet<string>,
  priorityIds: new Set<string>() as ReadonlySet<string>,
  query: '',
}

/** Which of the board's tickets are shown. When another board is chosen, the filters are cleared. */
export function useBoardFilters(tickets: Ticket[], boardId: string | undefined) {
  const [{ assigneeIds, priorityIds, query }, setFilters] = useStateOf(boardId, NO_FILTERS)
  // Each filter works on what the one before let through, so a ticket has to pass all three.
  const filteredTickets = useMemo(() => {
    const ofAssignees = filterTicketsByAssignees(tickets, assigneeIds)
    const ofPriorities = filterTicketsByPriorities(ofAssignees, priorityIds)
    return filterTicketsByQuery(ofPriorities, query)
  }, [tickets, assigneeIds, priorityIds, query])
  // Merges into the latest state, so typing a query keeps the chosen assignees and priorities.
  const change = (next: Partial<typeof NO_FILTERS>) => setFilters(filters => ({ ...filters, ...next }))

  return {
    filteredTickets,
    selectedAssigneeIds: assigneeIds,
    selectedPriorityIds: priorityIds,
    query,
    onToggleAssignee: (id: string) => change({ assigneeIds: toggleSetValue(assigneeIds, id) }),
    onTogglePriority: (id: string) => change({ priorityIds: toggleSetValue(priorityIds, id) }),
    onClearPriorities: () => change({ priorityIds: NO_FILTERS.priorityIds }),
    onSearchChange: (query: string) => change({ query }),
  }
}
