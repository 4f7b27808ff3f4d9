import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { AppState } from './appState'
import { byUpdatedDesc } from './inbox'

/** Lists those that are missing. What is listed already may have come later, and stays. */
export function addTickets(more: readonly Ticket[]): (state: AppState) => Partial<AppState> {
  return ({ tickets }) => {
    const listed = new Set(tickets.map(({ id }) => id))
    const missing = more.filter(({ id }) => !listed.has(id))
    return missing.length > 0 ? { tickets: [...tickets, ...missing].sort(byUpdatedDesc) } : {}
  }
}
