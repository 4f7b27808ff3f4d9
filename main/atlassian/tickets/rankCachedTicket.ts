import type { JiraRankTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import { serviceTime } from '../../http/serviceTime'
import { inTransaction } from '../../store/database'
import { listBacklogOrder, saveBacklogOrder, setTicketUpdatedAt } from '../../store/jira/backlogOrder'
import { getTicketFromDb, readTicketsFromDb } from '../../store/jira/tickets'
import { rankJiraTicket } from '../jira/ticketWrites'
import { noteBacklogMove } from '../sync/backlogOrder'
import { readNewerTicket } from './readNewerTicket'
import { storeFreshTickets } from './storeFreshTickets'
import { requireCachedJiraTicketWrite } from './ticketAccess'

/** Moves a ticket next to another one of its project's backlog, in Jira, then here. Returns all tickets. */
export async function rankCachedJiraTicket(input: JiraRankTicketInput): Promise<Ticket[]> {
  const find = (id: string) =>
    requireCachedJiraTicketWrite(id, 'Connect Jira before reordering backlog tasks.')
  const { site, ticket } = await find(input.ticketId)
  const before = input.beforeTicketId === undefined ? undefined : (await find(input.beforeTicketId)).ticket
  const after = input.afterTicketId === undefined ? undefined : (await find(input.afterTicketId)).ticket
  for (const neighbor of [before, after]) {
    if (neighbor && neighbor.projectId !== ticket.projectId)
      throw new Error('Jira can only reorder within the selected project backlog.')
  }
  const askedAt = serviceTime(site)
  const [inJira] = await Promise.all([
    readNewerTicket(site, ticket),
    rankJiraTicket(site, {
      issueKey: ticket.key,
      rankBeforeIssue: before?.key,
      rankAfterIssue: before ? undefined : after?.key,
    }),
  ])
  inTransaction(() => {
    // The ticket may have gone with its connection, or been edited while Jira answered.
    const current = getTicketFromDb(ticket.id)
    if (inJira && current && current.updatedAt <= askedAt) storeFreshTickets(site.connection.id, [inJira])
    moveInBacklog(site.connection.id, ticket, { beforeId: before?.id, afterId: after?.id })
    setTicketUpdatedAt(ticket.id, serviceTime(site))
  })
  noteBacklogMove()
  return readTicketsFromDb(site.connection.id)
}

interface Neighbors {
  beforeId?: string
  afterId?: string
}

/**
 * Gives a ticket its new place in the stored order. Tickets that Jira's backlog leaves out, mostly because they are
 * done, stay without a rank behind all others.
 */
function moveInBacklog(connectionId: string, { id, projectId }: Ticket, neighbors: Neighbors): void {
  const others = listBacklogOrder(connectionId, projectId).filter(other => other.id !== id)
  const order = others.map(other => other.id)
  const place = placeOf(order, neighbors)
  const rankedCount = others.findLastIndex(({ rank }) => rank !== null) + 1
  // Where no order was ever read, all tickets get their ranks now.
  const end = rankedCount > 0 ? Math.max(rankedCount, place) : order.length
  saveBacklogOrder(connectionId, projectId, order.slice(0, end).toSpliced(place, 0, id))
}

/** Finds the ticket's new place. If its neighbor was deleted while Jira answered, that is at one of the ends. */
function placeOf(order: readonly string[], { beforeId, afterId }: Neighbors): number {
  if (beforeId !== undefined) return Math.max(0, order.indexOf(beforeId))
  const at = afterId === undefined ? -1 : order.indexOf(afterId)
  return at < 0 ? order.length : at + 1
}
