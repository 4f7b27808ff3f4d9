import type { QuartzMillBridge } from '../../../shared/contract'
import type { JiraSyncChanges } from '../../../shared/jira/jiraSync'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { AppState } from './appState'
import { jiraLists, readLists } from './workspaceLists'

/** Reads what a sync has changed, or all of Jira's lists where it doesn't say. Answers how the state takes it. */
export async function readJiraChanges(
  bridge: QuartzMillBridge,
  before: readonly Ticket[],
  { changedTicketIds, goneTicketIds, listsChanged }: JiraSyncChanges,
): Promise<(state: AppState) => Pick<AppState, 'tickets'> & Partial<AppState>> {
  if (!changedTicketIds || !goneTicketIds) {
    const lists = await readLists(bridge, jiraLists)
    return () => lists
  }
  const [lists, read] = await Promise.all([
    listsChanged ? readLists(bridge, ['projects', 'sprints', 'boards', 'boardColumns']) : {},
    changedTicketIds.length > 0 ? bridge.listJiraTickets({ ids: changedTicketIds }) : [],
  ])
  return ({ tickets }) => ({ ...lists, tickets: replaceTickets(tickets, { before, read, goneTicketIds }) })
}

interface Replacement {
  /** The tickets that were listed when the others were asked for. */
  before: readonly Ticket[]
  read: readonly Ticket[]
  goneTicketIds: readonly string[]
}

/** What somebody has saved meanwhile is newer than what was read. All other tickets stay the very same. */
function replaceTickets(tickets: Ticket[], { before, read, goneTicketIds }: Replacement): Ticket[] {
  const newer = new Map(read.map(ticket => [ticket.id, ticket]))
  const gone = new Set(goneTicketIds)
  if (newer.size === 0 && gone.size === 0) return tickets
  const asked = new Set(before.filter(({ id }) => newer.has(id)))
  const stays = (ticket: Ticket) => {
    const replacement = newer.get(ticket.id)
    if (!replacement) return !gone.has(ticket.id)
    const isSaved = !asked.has(ticket) && ticket.updatedAt > replacement.updatedAt
    if (isSaved) newer.delete(ticket.id)
    return isSaved
  }
  const kept = tickets.filter(stays)
  for (const ticket of newer.values()) {
    const place = kept.findIndex(({ updatedAt }) => updatedAt < ticket.updatedAt)
    kept.splice(place < 0 ? kept.length : place, 0, ticket)
  }
  return kept
}
