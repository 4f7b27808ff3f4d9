import { statement } from '../database'
import { readInTurns } from '../readInTurns'
import { FINISHED_AT } from './completions'

const OPEN_TICKETS = `
  SELECT '', tickets.rowid, tickets.id, key, title, statuses.name, coalesce(category, 'todo'), updated_at
  FROM tickets LEFT JOIN statuses ON statuses.id = status_id
  WHERE tickets.connection_id = @connectionId AND tickets.rowid > @row
        AND deleted_at IS NULL AND coalesce(category, 'todo') <> 'done'
  ORDER BY tickets.rowid LIMIT @limit`

export interface OpenTicketRow {
  id: string
  key: string
  title: string
  status: string | null
  category: string
  updatedAt: string
}

type OpenTicketColumns = [
  last: string,
  row: number,
  id: string,
  key: string,
  title: string,
  status: string | null,
  category: string,
  updatedAt: string,
]

export function readOpenTicketRows(
  connectionId: string,
  take: (ticket: OpenTicketRow) => void,
): Promise<void> {
  return readInTurns<OpenTicketColumns>(OPEN_TICKETS, { connectionId, last: '' }, columns => {
    const [_last, _row, id, key, title, status, category, updatedAt] = columns
    take({ id, key, title, status, category, updatedAt })
  })
}

export interface FlaggedTicket {
  id: string
  key: string
  title: string
}

/**
 * A suppressed link or an uncounted commit is no code here, so a ticket with only those is still
 * listed. A link to a merge request is enough to leave the ticket out.
 */
const DONE_WITHOUT_CODE = `
  SELECT tickets.id, key, title FROM tickets JOIN statuses ON statuses.id = status_id AND category = 'done'
  WHERE tickets.connection_id = @connectionId AND updated_at >= @since AND deleted_at IS NULL
        AND ${FINISHED_AT} >= @since
        AND NOT EXISTS (SELECT 1 FROM commit_ticket_links JOIN git_commits ON git_commits.id = commit_id
                        WHERE ticket_id = tickets.id AND suppressed = 0 AND uncounted = 0)
        AND NOT EXISTS (SELECT 1 FROM mr_ticket_links WHERE ticket_id = tickets.id)`

/**
 * Tickets that were finished since then and that no commit or merge request is linked to. One that was finished
 * earlier and only edited since then isn't among them.
 */
export function listDoneWithoutCode(connectionId: string, since: string): FlaggedTicket[] {
  return statement<FlaggedTicket>(DONE_WITHOUT_CODE).all({ connectionId, since })
}

export interface ActiveTicket extends FlaggedTicket {
  status: string
  recentCommits: number
  /**
   * Null when no status change is recorded, which the query treats as not having moved.
   */
  lastMoveAt: string | null
}

/** It begins with the recent commits and goes on to their tickets, so that older commits needn't be read. */
const CODE_WITHOUT_MOVEMENT = `
  SELECT tickets.id, key, tickets.title, coalesce(statuses.name, 'Unknown') AS status, count(*) AS recentCommits,
         (SELECT max(created_at) FROM ticket_status_events WHERE ticket_id = tickets.id) AS lastMoveAt
  FROM git_commits CROSS JOIN commit_ticket_links AS link ON link.commit_id = git_commits.id AND suppressed = 0
  CROSS JOIN tickets ON tickets.id = link.ticket_id
  LEFT JOIN statuses ON statuses.id = status_id
  WHERE git_commits.connection_id IN (SELECT id FROM connections) AND committed_at >= @codeSince AND uncounted = 0
        AND tickets.connection_id = @connectionId AND deleted_at IS NULL AND coalesce(category, 'todo') <> 'done'
  GROUP BY tickets.id HAVING lastMoveAt IS NULL OR lastMoveAt < @movedBefore`

/** Open tickets with commits since one time and no move since another. */
export function listCodeWithoutMovement(
  connectionId: string,
  codeSince: string,
  movedBefore: string,
): ActiveTicket[] {
  // With `codeSince` at day 10 and `movedBefore` at day 8, a ticket with two linked commits on day
  // 11 and its last move on day 5 is listed with `recentCommits` 2. Had it moved on day 8 or
  // later, it would be left out.
  return statement<ActiveTicket>(CODE_WITHOUT_MOVEMENT).all({ connectionId, codeSince, movedBefore })
}
