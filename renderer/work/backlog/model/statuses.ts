import type { Ticket } from '../../../../shared/jira/jiraTickets'

const statusCategoryOrder = { todo: 0, 'in-progress': 1, done: 2, other: 3 }

export interface BacklogStatusOption {
  id: string
  name: string
  category: keyof typeof statusCategoryOrder
  /** How many of the tickets have this status. */
  count: number
}

/** Every status that one of the tickets has, in the order in which work passes through them. */
export function listBacklogStatusOptions(tickets: readonly Ticket[]): BacklogStatusOption[] {
  const options = new Map<string, BacklogStatusOption>()
  for (const { status } of tickets) {
    const option = options.get(status.id)
    if (option) option.count++
    else {
      const category = status.category === 'in_progress' ? 'in-progress' : status.category
      options.set(status.id, { id: status.id, name: status.name, category, count: 1 })
    }
  }
  return [...options.values()].sort(
    (a, b) =>
      statusCategoryOrder[a.category] - statusCategoryOrder[b.category] || a.name.localeCompare(b.name),
  )
}

/** No status chosen means all of them, less the done ones where they are excluded. */
export function filterTicketsByStatuses(
  tickets: Ticket[],
  statusIds: ReadonlySet<string>,
  excludeDone: boolean,
): Ticket[] {
  if (statusIds.size === 0 && !excludeDone) return tickets
  return tickets.filter(
    ({ status }) =>
      !(excludeDone && status.category === 'done') && (statusIds.size === 0 || statusIds.has(status.id)),
  )
}
