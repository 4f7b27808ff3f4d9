import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'
import { REPEATS_LINES, UNKNOWN_AUTHOR } from '../gitlab/commitRecords'
import { readInTurns } from '../readInTurns'
import { IS_COMPLETION } from './completions'

/** What a status is called, and what kind it is: tickets and their moves name it by its id alone. */
export interface StatusEntry {
  name: string
  category: StatusCategory
}

export function listStatusEntries(connectionId: string): Map<string, StatusEntry> {
  const rows = statement<StatusEntry & { id: string }>(
    'SELECT id, name, category FROM statuses WHERE connection_id = ?',
  ).all(connectionId)
  return new Map(rows.map(({ id, ...status }) => [id, status]))
}

/** Ordering by the row id takes no time: the index of a connection's tickets has that order. */
const TICKETS = `
  SELECT '', tickets.rowid, tickets.id, key, project_id, status_id, assignee_id, updated_at, deleted_at IS NULL,
         (SELECT max(created_at) FROM ticket_status_events WHERE ticket_id = tickets.id),
         before.to_status_id, before.to_status_category, before.created_at
  FROM tickets LEFT JOIN ticket_status_events AS before ON before.rowid = (
    SELECT rowid FROM ticket_status_events WHERE ticket_id = tickets.id AND created_at < @since
    ORDER BY created_at DESC, rowid DESC LIMIT 1)
  WHERE tickets.connection_id = @connectionId AND tickets.rowid > @row
        AND project_id IN (SELECT value FROM json_each(@projectIds))
  ORDER BY tickets.rowid LIMIT @limit`

/** A ticket's step into another status. */
export interface StatusMove {
  at: string
  toStatusId: string
  toCategory: string
}

export interface TicketRow {
  id: string
  key: string
  projectId: string
  statusId: string
  assigneeId: string | null
  updatedAt: string
  /** False for a deleted ticket. */
  isLive: boolean
  lastMoveAt: string | null
  /** The last move before the period: it tells in which status the period found the ticket. */
  moveBefore?: StatusMove
}

type TicketColumns = [
  last: string,
  row: number,
  id: string,
  key: string,
  projectId: string,
  statusId: string,
  assigneeId: string | null,
  updatedAt: string,
  isLive: 0 | 1,
  lastMoveAt: string | null,
  toStatusId: string | null,
  toCategory: string | null,
  movedAt: string | null,
]

/** Hands over all tickets of these projects, deleted ones too, for a period that begins at `since`. */
export function readTicketRows(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
  take: (ticket: TicketRow) => void,
): Promise<void> {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), since, last: '' }
  return readInTurns<TicketColumns>(TICKETS, values, columns => {
    const [
      _last,
      _row,
      id,
      key,
      projectId,
      statusId,
      assigneeId,
      updatedAt,
      isLive,
      lastMoveAt,
      toStatusId,
      toCategory,
      movedAt,
    ] = columns
    take({
      id,
      key,
      projectId,
      statusId,
      assigneeId,
      updatedAt,
      isLive: isLive === 1,
      lastMoveAt,
      moveBefore: toStatusId === null ? undefined : { at: movedAt!, toStatusId, toCategory: toCategory! },
    })
  })
}

/**
 * Every text that is read takes time. So moves before `@allSince` are left out unless they finish a ticket, and who
 * made a move is read only of those to a done status.
 */
const MOVES = `
  SELECT created_at, rowid, ticket_id, to_status_id, to_status_category, ${IS_COMPLETION},
         CASE to_status_category WHEN 'done' THEN actor_user_id END
  FROM ticket_status_events
  WHERE connection_id = @connectionId AND created_at >= @last AND created_at <= @until
        AND (created_at > @last OR rowid > @row) AND (created_at >= @allSince OR ${IS_COMPLETION})
  ORDER BY created_at, rowid LIMIT @limit`

export interface MoveRow extends StatusMove {
  ticketId: string
  /** Whether the move finished the ticket. */
  isCompletion: boolean
  /** Who moved the ticket, as far as that is known; always null for a move to a status that isn't done. */
  actorId: string | null
}

type MoveColumns = [
  at: string,
  row: number,
  ticketId: string,
  toStatusId: string,
  toCategory: string,
  isCompletion: 0 | 1,
  actorId: string | null,
]

/** Hands over the completions from `since` on and all moves from `allSince` on, oldest first, both ends included. */
export function readMoveRows(
  connectionId: string,
  { since, allSince = since, until }: { since: string; allSince?: string; until: string },
  take: (move: MoveRow) => void,
): Promise<void> {
  const values = { connectionId, last: since, allSince, until }
  return readInTurns<MoveColumns>(MOVES, values, columns => {
    const [at, _row, ticketId, toStatusId, toCategory, isCompletion, actorId] = columns
    take({ at, ticketId, toStatusId, toCategory, isCompletion: isCompletion === 1, actorId })
  })
}

const COMMITS = `
  SELECT committed_at, rowid, project_id, author_name, author_email, author_user_id,
         coalesce(lines_total, coalesce(lines_added, 0) + coalesce(lines_deleted, 0)),
         lines_total IS NULL OR lines_added IS NULL OR lines_deleted IS NULL,
         ${REPEATS_LINES}
  FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @last AND committed_at <= @until
        AND (committed_at > @last OR rowid > @row) AND uncounted = 0
        AND project_id IN (SELECT value FROM json_each(@projectIds))
  ORDER BY committed_at, rowid LIMIT @limit`

export interface CommitFactsRow {
  at: string
  projectId: string
  authorName: string
  authorEmail: string | null
  authorUserId: string | null
  lines: number
  /** Whether the commit's line counts are yet to be read from GitLab. */
  lacksLineStats: boolean
  /** Whether its lines are those of other commits, as a merge's are. */
  repeatsLines: boolean
}

type CommitColumns = [
  at: string,
  row: number,
  projectId: string,
  authorName: string,
  authorEmail: string | null,
  authorUserId: string | null,
  lines: number,
  lacksLineStats: 0 | 1,
  repeatsLines: 0 | 1,
]

/** Hands over the commits of these projects, oldest first, both ends included. */
export function readCommitRows(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
  until: string,
  take: (commit: CommitFactsRow) => void,
): Promise<void> {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), last: since, until }
  return readInTurns<CommitColumns>(COMMITS, values, columns => {
    const [at, _row, projectId, authorName, authorEmail, authorUserId, lines, lacksLineStats, repeatsLines] =
      columns
    take({
      at,
      projectId,
      authorName,
      authorEmail,
      authorUserId,
      lines,
      lacksLineStats: lacksLineStats === 1,
      repeatsLines: repeatsLines === 1,
    })
  })
}

const COMMIT_TOTALS = `
  SELECT count(*) AS commits,
         coalesce(sum(CASE ${REPEATS_LINES} WHEN 0 THEN
           coalesce(lines_total, coalesce(lines_added, 0) + coalesce(lines_deleted, 0)) END), 0) AS lines
  FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @since AND committed_at <= @until AND uncounted = 0
        AND project_id IN (SELECT value FROM json_each(@projectIds)) AND author_name <> '${UNKNOWN_AUTHOR}'`

/**
 * Counts the commits with a known author, and their lines, both ends included. That takes a fifth of the time that
 * handing them over would.
 */
export function sumUpCommits(
  connectionId: string,
  projectIds: readonly string[],
  { since, until }: { since: string; until: string },
): { commits: number; lines: number } {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), since, until }
  return statement<{ commits: number; lines: number }>(COMMIT_TOTALS).get(values)!
}

/** Projects without commits are left out: a history is read and stored as a whole, so nothing of theirs is missing. */
const COMMITS_SINCE = `
  SELECT commits_since FROM gitlab_projects
  WHERE id IN (SELECT value FROM json_each(?))
        AND EXISTS (SELECT 1 FROM git_commits WHERE project_id = gitlab_projects.id)`

/** From when on all commits are stored, for each of the projects: null while that isn't known. */
export function listCommitsSince(projectIds: readonly string[]): (string | null)[] {
  return statement<string | null>(COMMITS_SINCE).pluck().all(JSON.stringify(projectIds))
}

const COMPLETED_TICKETS = `
  SELECT tickets.project_id AS projectId, count(DISTINCT tickets.id) AS count
  FROM ticket_status_events AS event CROSS JOIN tickets ON tickets.id = event.ticket_id
  WHERE event.connection_id = @connectionId AND event.created_at >= @since AND event.created_at <= @until
        AND ${IS_COMPLETION}
  GROUP BY tickets.project_id`

/** By project: the tickets that were finished between the two times, both included, however often. */
export function countCompletedTickets(
  connectionId: string,
  since: string,
  until: string,
): Map<string, number> {
  const rows = statement<{ projectId: string; count: number }>(COMPLETED_TICKETS).all({
    connectionId,
    since,
    until,
  })
  return new Map(rows.map(({ projectId, count }) => [projectId, count]))
}

export interface ActiveSprint {
  id: string
  projectId: string
  name: string
  startsAt: string | null
  endsAt: string | null
  total: number
  completed: number
}

const ACTIVE_SPRINTS = `
  SELECT sprints.id, sprints.project_id AS projectId, sprints.name, starts_at AS startsAt, ends_at AS endsAt,
         count(tickets.id) AS total, count(CASE WHEN category = 'done' THEN 1 END) AS completed
  FROM sprints
  LEFT JOIN tickets ON tickets.connection_id = sprints.connection_id AND sprint_id = sprints.id
                       AND deleted_at IS NULL
  LEFT JOIN statuses ON statuses.id = status_id
  WHERE sprints.connection_id = ? AND state = 'active'
  GROUP BY sprints.id ORDER BY starts_at DESC`

/** The active sprints with the numbers of their live tickets, latest start first. */
export function listActiveSprints(connectionId: string): ActiveSprint[] {
  return statement<ActiveSprint>(ACTIVE_SPRINTS).all(connectionId)
}
