import { useMemo } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../shared/teams/teams'
import { useStateOf } from '../../foundation/useStateOf'
import { filterTicketsByAssignees, listBoardAssignees } from '../../model/assignees'
import { toggleSetValue } from '../../model/toggleSetValue'
import { filterBacklogTickets } from './model/filterBacklogTickets'
import { filterTicketsByStatuses, listBacklogStatusOptions } from './model/statuses'

const NO_FILTERS = {
  query: '',
  assigneeIds: new Set<string>() as ReadonlySet<string>,
  statusIds: new Set<string>() as ReadonlySet<string>,
  excludeDone: false,
}

/**
 * Which tickets the queue shows. There are always the people and statuses of all tickets to choose from. Fresh copies
 * of the same project's tickets, which come with every sync, leave the filters alone.
 */
export function useBacklogFilters(tickets: Ticket[], teamMembers: TeamMember[] | undefined) {
  const [filters, setFilters] = useStateOf(tickets[0]?.projectId, NO_FILTERS)
  const { query, assigneeIds, statusIds, excludeDone } = filters
  const assignees = useMemo(() => listBoardAssignees(tickets, teamMembers), [tickets, teamMembers])
  const statuses = useMemo(() => listBacklogStatusOptions(tickets), [tickets])
  const filteredTickets = useMemo(() => {
    const matching = filterBacklogTickets(tickets, query)
    const ofAssignees = filterTicketsByAssignees(matching, assigneeIds)
    return filterTicketsByStatuses(ofAssignees, statusIds, excludeDone)
  }, [tickets, query, assigneeIds, statusIds, excludeDone])
  const change = (next: Partial<typeof NO_FILTERS>) => setFilters(held => ({ ...held, ...next }))

  return {
    filteredTickets,
    assignees,
    statuses,
    ...filters,
    setQuery: (query: string) => change({ query }),
    toggleAssignee: (id: string) => change({ assigneeIds: toggleSetValue(assigneeIds, id) }),
    /** Shows the tickets of one person, and clears all other filters. */
    showAssignee: (id: string) => setFilters({ ...NO_FILTERS, assigneeIds: new Set([id]) }),
    clearAssignees: () => change({ assigneeIds: NO_FILTERS.assigneeIds }),
    toggleStatus: (id: string) => change({ statusIds: toggleSetValue(statusIds, id) }),
    toggleExcludeDone: () => change({ excludeDone: !excludeDone }),
    clearStatuses: () => change({ statusIds: NO_FILTERS.statusIds, excludeDone: false }),
  }
}
