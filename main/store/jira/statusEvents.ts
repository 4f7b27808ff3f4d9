import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { inTransaction, statement, writeAll } from '../database'
import { nextTurn } from '../nextTurn'
import { withoutNulls } from '../withoutNulls'
import { ticketScopeSql } from './ticketScope'

/** One move of a ticket to another status. */
export interface TicketStatusEvent {
  id: string
  connectionId: string
  ticketId: string
  /** Jira's id of the change, and the place of the status among the items that it changed. */
  historyId: string
  itemIndex: number
  actorUserId?: string
  fromStatusId?: string
  toStatusId: string
  toStatusCategory: StatusCategory
  createdAt: string
}

const UPSERT_EVENT = `
  INSERT INTO ticket_status_events (id, connection_id, ticket_id, history_id, item_index, actor_user_id,
                                    from_status_id, to_status_id, to_status_category, created_at)
  VALUES (@id, @connectionId, @ticketId, @historyId, @itemIndex, @actorUserId,
          @fromStatusId, @toStatusId, @toStatusCategory, @createdAt)
  ON CONFLICT (connection_id, ticket_id, history_id, item_index) DO UPDATE SET
    actor_user_id = excluded.actor_user_id, from_status_id = excluded.from_status_id,
    to_status_id = excluded.to_status_id, to_status_category = excluded.to_status_category,
    created_at = excluded.created_at`

export function upsertTicketStatusEvents(events: readonly TicketStatusEvent[]): void {
  if (!events.length) return
  writeAll(
    UPSERT_EVENT,
    events.map(({ actorUserId = null, fromStatusId = null, ...event }) => ({
      ...event,
      actorUserId,
      fromStatusId,
    })),
  )
}

const DELETE_EVENTS = `
  DELETE FROM ticket_status_events
  WHERE ticket_id = ? AND history_id IN (SELECT value FROM json_each(?))`

/**
 * Puts `events` in the place of all that is stored of these changes: where Jira lists only some fields of a change,
 * the status has another place among its items.
 */
export function replaceTicketStatusEvents(
  ticketId: string,
  historyIds: readonly string[],
  events: readonly TicketStatusEvent[],
): void {
  inTransaction(() => {
    statement(DELETE_EVENTS).run(ticketId, JSON.stringify(historyIds))
    upsertTicketStatusEvents(events)
  })
}

export interface TicketStatusHistoryItem {
  fromStatus?: string
  toStatus: string
  toStatusCategory: StatusCategory
  actor?: string
  createdAt: string
}

const TICKET_HISTORY = `
  SELECT source.name AS fromStatus, coalesce(target.name, 'Unknown') AS toStatus,
         to_status_category AS toStatusCategory, display_name AS actor, created_at AS createdAt
  FROM ticket_status_events
  LEFT JOIN statuses AS source ON source.id = from_status_id
  LEFT JOIN statuses AS target ON target.id = to_status_id
  LEFT JOIN users ON users.id = actor_user_id
  WHERE ticket_id = ? ORDER BY created_at, item_index`

/** Oldest first, also those of a deleted ticket. */
export function listStatusEventsForTicketFromDb(ticketId: string): TicketStatusHistoryItem[] {
  return statement<TicketStatusHistoryItem>(TICKET_HISTORY).all(ticketId).map(withoutNulls)
}

const LAST_MOVES = `
  SELECT ticket_id, max(created_at) FROM ticket_status_events
  WHERE ticket_id IN (SELECT value FROM json_each(?)) GROUP BY ticket_id`

/** When each of the tickets last changed its status, by its id; those without a known move are left out. */
export function listLastMoves(ticketIds: readonly string[]): Map<string, string> {
  const moves = statement<[ticketId: string, at: string]>(LAST_MOVES).raw().all(JSON.stringify(ticketIds))
  return new Map(moves)
}

/** One move of a ticket, with what the flow of work is grouped by. */
export interface FlowEvent {
  ticketId: string
  ticketKey: string
  /** Who has the ticket now, not who moved it. */
  assigneeName?: string
  toStatus: string
  toStatusCategory: StatusCategory
  createdAt: string
}

const TICKETS_READ_AT_ONCE = 500

/** CROSS JOIN keeps the order of the tables: a few tickets lead to their events. */
const FLOW_EVENTS = `
  SELECT tickets.id AS ticketId, tickets.key AS ticketKey, display_name AS assigneeName,
         coalesce(statuses.name, 'Unknown') AS toStatus, to_status_category AS toStatusCategory,
         event.created_at AS createdAt
  FROM json_each(?) AS listed CROSS JOIN tickets ON tickets.id = listed.value
  CROSS JOIN ticket_status_events AS event ON event.ticket_id = tickets.id
  LEFT JOIN statuses ON statuses.id = to_status_id
  LEFT JOIN users ON users.id = assignee_id
  ORDER BY tickets.id, event.created_at, item_index`

/**
 * The moves of live tickets, each ticket's together and oldest first; without a project, those of all. Other work gets
 * its turns while they are read.
 */
export async function readStatusEventsForFlow(
  connectionId: string,
  projectId?: string,
): Promise<FlowEvent[]> {
  const scope = { connectionId, projectId }
  const ids = statement<string>(`SELECT id FROM tickets WHERE ${ticketScopeSql(scope)} ORDER BY id`)
    .pluck()
    .all(scope)
  const events: FlowEvent[] = []
  for (let start = 0; start < ids.length; start += TICKETS_READ_AT_ONCE) {
    if (start > 0) await nextTurn()
    const listed = JSON.stringify(ids.slice(start, start + TICKETS_READ_AT_ONCE))
    for (const row of statement<FlowEvent>(FLOW_EVENTS).all(listed)) events.push(withoutNulls(row))
  }
  return events
}

/** CROSS JOIN, since one ticket with an event is enough. */
const HAS_EVENTS = `
  SELECT EXISTS (
    SELECT 1 FROM tickets CROSS JOIN ticket_status_events AS event ON event.ticket_id = tickets.id
    WHERE tickets.connection_id = ? AND project_id = ? AND deleted_at IS NULL)`

/** Whether any move of the project's live tickets is known. */
export function hasStatusEventsForProject(connectionId: string, projectId: string): boolean {
  return statement<0 | 1>(HAS_EVENTS).pluck().get(connectionId, projectId) === 1
}

export interface UpdatedTicket {
  id: string
  key: string
  updatedAt: string
}

/** Deleted tickets too, newest update first. The plus signs leave the choice to the index of the times. */
export function listTicketKeysForChangelogSync(
  connectionId: string,
  projectId: string,
  updatedSince?: string,
): UpdatedTicket[] {
  return statement<UpdatedTicket>(`
    SELECT id, key, updated_at AS updatedAt FROM tickets
    WHERE updated_at >= ? AND +connection_id = ? AND +project_id = ? ORDER BY updated_at DESC`).all(
    updatedSince ?? '',
    connectionId,
    projectId,
  )
}

/** Finds moves to a status that isn't known, or was of another category then. */
const OUTDATED_MOVES = `
  SELECT 1 FROM ticket_status_events
  WHERE ticket_id = tickets.id
        AND to_status_category IS NOT (SELECT category FROM statuses WHERE id = to_status_id)`

/** The project's live tickets with moves that earlier versions stored without knowing where they led. */
export function listTicketsWithOutdatedMoves(
  connectionId: string,
  projectId: string,
): { id: string; key: string }[] {
  return statement<{ id: string; key: string }>(`
    SELECT id, key FROM tickets
    WHERE +connection_id = ? AND project_id = ? AND deleted_at IS NULL AND EXISTS (${OUTDATED_MOVES})`).all(
    connectionId,
    projectId,
  )
}
