import type { Ticket } from '../../../../shared/jira/jiraTickets'

const { compare } = new Intl.Collator()

/** Sorts by rank. Tickets without one follow, the last changed first. */
export function sortBacklogTickets(tickets: readonly Ticket[]): Ticket[] {
  return tickets.toSorted((a, b) => {
    const rankA = rankOf(a)
    const rankB = rankOf(b)
    if (rankA !== rankB) return rankA < rankB ? -1 : 1
    if (a.updatedAt !== b.updatedAt) return a.updatedAt > b.updatedAt ? -1 : 1
    return compare(a.key, b.key)
  })
}

/** A ticket's place in Jira's backlog, infinite for tickets that the backlog leaves out. */
export function rankOf({ customFields: { rank } }: Ticket): number {
  return typeof rank === 'number' ? rank : Number.POSITIVE_INFINITY
}
