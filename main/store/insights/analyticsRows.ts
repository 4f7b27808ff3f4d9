import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'
import { REPEATS_LINES, UNKNOWN_AUTHOR } from '../gitlab/commitRecords'
import { readInTurns } from '../readInTurns'
import { IS_COMPLETION } from './completions'

/** What is measured of the people, projects and statuses that tickets and commits name by their ids. */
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

/** In the order of the row ids, which an index gives for one connection. */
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

export type TicketRow = [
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
  /** Where it stood when the period began, if a move tells. */
  stoodInId: string | null,
  stoodInCategory: string | null,
  stoodInSince: string | null,
]

/** Deleted ones too. */
export function readTicketRows(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
  take: (ticket: TicketRow) => void,
): Promise<void> {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), since, last: '' }
  return readInTurns(TICKETS, values, take)
}

/** Of the time before `@allSince` and of who did it, only completions tell: each further text takes its time. */
const MOVES = `
  SELECT created_at, rowid, ticket_id, to_status_id, to_status_category, ${IS_COMPLETION},
         CASE to_status_category WHEN 'done' THEN actor_user_id END
  FROM ticket_status_events
  WHERE connection_id = @connectionId AND created_at >= @last AND created_at <= @until
        AND (created_at > @last OR rowid > @row) AND (created_at >= @allSince OR ${IS_COMPLETION})
  ORDER BY created_at, rowid LIMIT @limit`

export type MoveRow = [
  at: string,
  row: number,
  ticketId: string,
  toStatusId: string,
  toCategory: string,
  isCompletion: 0 | 1,
  actorId: string | null,
]

/** Oldest first, both ends included: completions since one time, and all moves since another. */
export function readMoveRows(
  connectionId: string,
  { since, allSince = since, until }: { since: string; allSince?: string; until: string },
  take: (move: MoveRow) => void,
): Promise<void> {
  return readInTurns(MOVES, { connectionId, last: since, allSince, until }, take)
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

export type CommitFactsRow = [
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

/** Oldest first, both ends included. */
export function readCommitRows(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
  until: string,
  take: (commit: CommitFactsRow) => void,
): Promise<void> {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), last: since, until }
  return readInTurns(COMMITS, values, take)
}

const COMMIT_TOTALS = `
  SELECT count(*) AS commits,
         coalesce(sum(CASE ${REPEATS_LINES} WHEN 0 THEN
           coalesce(lines_total, coalesce(lines_added, 0) + coalesce(lines_deleted, 0)) END), 0) AS lines
  FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @since AND committed_at <= @until AND uncounted = 0
        AND project_id IN (SELECT value FROM json_each(@projectIds)) AND author_name <> '${UNKNOWN_AUTHOR}'`

/** Of the commits with a known author, both ends included: a fifth of the time that reading them takes. */
export function sumUpCommits(
  connectionId: string,
  projectIds: readonly string[],
  { since, until }: { since: string; until: string },
): { commits: number; lines: number } {
  const values = { connectionId, projectIds: JSON.stringify(projectIds), since, until }
  return statement<{ commits: number; lines: number }>(COMMIT_TOTALS).get(values)!
}

/** A project without commits lacks none: all of its history is read at once. */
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

/** With their live tickets, latest start first. */
export function listActiveSprints(connectionId: string): ActiveSprint[] {
  return statement<ActiveSprint>(ACTIVE_SPRINTS).all(connectionId)
}
