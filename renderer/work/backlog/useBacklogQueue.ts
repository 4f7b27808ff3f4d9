import { useMemo, useState } from 'react'
import { toggleSetValue } from '../../model/toggleSetValue'
import type { BacklogViewProps } from './BacklogView'
import { buildBacklogSections } from './model/buildBacklogSections'
import { useBacklogFilters } from './useBacklogFilters'
import { useTicketReorder } from './useTicketReorder'

type Inputs = Pick<BacklogViewProps, 'tickets' | 'sprints' | 'teamMembers' | 'onReorderTickets'>

export type BacklogQueueState = ReturnType<typeof useBacklogQueue>

/**
 * The queue, with its filters, folded sections and moved rows. The view holds it, so that it outlives a look at the
 * other tab.
 */
export function useBacklogQueue({ tickets, sprints, teamMembers, onReorderTickets }: Inputs) {
  const { filteredTickets, ...filters } = useBacklogFilters(tickets, teamMembers)
  const sections = useMemo(() => buildBacklogSections(filteredTickets, sprints), [filteredTickets, sprints])
  const [collapsedIds, setCollapsedIds] = useState<ReadonlySet<string>>(new Set())
  const reorder = useTicketReorder(sections, onReorderTickets)
  return {
    sections,
    filters,
    collapsedIds,
    toggleSection: (id: string) => setCollapsedIds(ids => toggleSetValue(ids, id)),
    ...reorder,
  }
}
