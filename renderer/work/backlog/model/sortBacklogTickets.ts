import type { Ticket } from '../../../../shared/jira/jiraTickets'

const { compare } = new Intl.Collator()

/** By rank; tickets without one follow, the newest change first. */
export function sortBacklogTickets(tickets: readonly Ticket[]): Ticket[] {
  return tickets.toSorted((a, b) => {
    const [rankA, rankB] = [rankOf(a), rankOf(b)]
    if (rankA !== rankB) return rankA < rankB ? -1 : 1
    if (a.updatedAt !== b.updatedAt) return a.updatedAt > b.updatedAt ? -1 : 1
    return compare(a.key, b.key)
  })
}

/** Infinite for tickets that Jira's backlog leaves out. */
export function rankOf({ customFields: { rank } }: Ticket): number {
  return typeof rank === 'number' ? rank : Number.POSITIVE_INFINITY
}
