/*
 * Turns Jira change histories into records for the store: an event for each move to another
 * status, and the statuses those moves mention. Both functions build status ids with the same
 * connection, project and Jira id, so an event's ids match those of the collected statuses.
 * Nothing is written here.
 */
import { type NamedStatus, statusCategoryFromDb } from '../../store/jira/jiraStatuses'
import type { TicketStatusEvent } from '../../store/jira/statusEvents'
import type { JiraHistory } from '../jira/histories'
import { statusId, userId } from '../jira/recordIds'

/** The moves to another status among a ticket's changes. */
export function parseStatusEventsFromHistories(
  connectionId: string,
  ticketId: string,
  projectId: string,
  histories: readonly JiraHistory[],
): TicketStatusEvent[] {
  return histories.flatMap(({ id: historyId, author, created, items = [] }) =>
    items.flatMap(({ field, from, to }, itemIndex): TicketStatusEvent[] => {
      // An item that names no target status yields no event. The index counts unfiltered items:
      // with a resolution first and a status second, the event id ends in 1.
      if (field !== 'status' || !to) return []
      const toStatusId = statusId(connectionId, projectId, to)
      return [
        {
          id: `${connectionId}:status-event:${ticketId}:${historyId}:${itemIndex}`,
          connectionId,
          ticketId,
          historyId,
          itemIndex,
          actorUserId: author?.accountId ? userId(connectionId, author.accountId) : undefined,
          fromStatusId: from ? statusId(connectionId, projectId, from) : undefined,
          toStatusId,
          toStatusCategory: statusCategoryFromDb(toStatusId),
          createdAt: created,
        },
      ]
    }),
  )
}

/** Finds the statuses between which tickets moved, with the names that the changes tell. */
export function statusesFromHistories(
  connectionId: string,
  projectId: string,
  histories: readonly JiraHistory[],
): NamedStatus[] {
  const statuses = new Map<string, NamedStatus>()
  const note = (externalId: string | null | undefined, name: unknown, isDone: boolean) => {
    if (!externalId) return
    const id = statusId(connectionId, projectId, externalId)
    const known = statuses.get(id)
    // The first mention wins until one counts as done; that one replaces the name too, and a later
    // plain mention can't undo it.
    if (!known || isDone)
      statuses.set(id, { id, externalId, name: typeof name === 'string' ? name : 'Unknown', isDone })
  }
  for (const { items = [] } of histories) {
    const isResolved = items.some(({ field, to }) => field === 'resolution' && to)
    // Every object inherits toString, so an item without its own yields a function here; the
    // typeof check in note turns that into 'Unknown'.
    for (const { field, from, fromString, to, toString: toName } of items) {
      if (field !== 'status') continue
      note(from, fromString, false)
      note(to, toName, isResolved)
    }
  }
  return [...statuses.values()]
}
