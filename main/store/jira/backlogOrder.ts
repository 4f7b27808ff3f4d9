import { inTransaction, statement } from '../database'

interface BacklogPlace {
  id: string
  rank: number | null
}

const SELECT_ORDER = `
  SELECT id, custom_fields_json ->> 'rank' AS rank FROM tickets
  WHERE connection_id = ? AND project_id = ? AND deleted_at IS NULL
  ORDER BY rank ASC NULLS LAST, updated_at DESC, key`

/** A project's tickets by their rank. Those that have none follow, newest update first. */
export function listBacklogOrder(connectionId: string, projectId: string): BacklogPlace[] {
  return statement<BacklogPlace>(SELECT_ORDER).all(connectionId, projectId)
}

/** CROSS JOIN keeps SQLite from going through the whole list for each ticket of the connection. */
const SELECT_LISTED = `
  SELECT tickets.id, custom_fields_json ->> 'rank' AS rank
  FROM json_each(@ticketIds) AS listed CROSS JOIN tickets ON tickets.id = listed.value
  WHERE connection_id = @connectionId AND project_id = @projectId AND deleted_at IS NULL
  ORDER BY listed.key`

const SAVE_RANKS = `
  UPDATE tickets SET custom_fields_json = json_set(custom_fields_json, '$.rank', place.value ->> 'rank')
  FROM json_each(?) AS place WHERE tickets.id = place.value ->> 'id'`

const DROP_RANKS = `
  UPDATE tickets SET custom_fields_json = json_remove(custom_fields_json, '$.rank')
  WHERE connection_id = @connectionId AND project_id = @projectId AND custom_fields_json ->> 'rank' IS NOT NULL
        AND id NOT IN (SELECT value FROM json_each(@ticketIds))`

/** Ranks a project's tickets as they are given. All others of the project lose their rank. */
export function saveBacklogOrder(
  connectionId: string,
  projectId: string,
  ticketIds: readonly string[],
): void {
  inTransaction(() => saveRanks(beginBacklogOrder(connectionId, projectId, ticketIds)))
}

export interface TicketRank {
  id: string
  rank: number
}

/** The first step of the same in portions: answers the ranks that have yet to be saved, from the top on. */
export function beginBacklogOrder(
  connectionId: string,
  projectId: string,
  ticketIds: readonly string[],
): TicketRank[] {
  const values = { connectionId, projectId, ticketIds: JSON.stringify(ticketIds) }
  return inTransaction(() => {
    statement(DROP_RANKS).run(values)
    return findNewRanks(statement<BacklogPlace>(SELECT_LISTED).all(values))
  })
}

export function saveRanks(ranks: readonly TicketRank[]): void {
  statement(SAVE_RANKS).run(JSON.stringify(ranks))
}

/**
 * The ranks that have to change for the places to follow each other, from 1 on. Those that do so already stay, gaps and
 * all: a ticket that leaves the backlog changes none of the thousands behind it.
 */
function findNewRanks(places: readonly BacklogPlace[]): TicketRank[] {
  const standing = new Set<BacklogPlace>()
  let lowest = Number.POSITIVE_INFINITY
  for (const place of places.toReversed()) {
    if (place.rank === null || place.rank >= lowest) continue
    standing.add(place)
    lowest = place.rank
  }
  let last = 0
  return places.flatMap(place => {
    const { id, rank } = place
    last = rank !== null && rank > last && standing.has(place) ? rank : last + 1
    return last === rank ? [] : { id, rank: last }
  })
}

export function setTicketUpdatedAt(ticketId: string, updatedAt: string): void {
  statement('UPDATE tickets SET updated_at = ? WHERE id = ?').run(updatedAt, ticketId)
}
