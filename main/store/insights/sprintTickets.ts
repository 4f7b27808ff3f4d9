import type { Sprint } from '../../../shared/jira/jiraProjects'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

export interface SprintTicketRow {
  id: string
  key: string
  title: string
  status?: string
  isDone: 0 | 1
  assignee?: string
  createdAt: string
  /** Its last status change, else its last update. */
  movedAt: string
  /** Whether nobody has begun the ticket. */
  isWaiting: 0 | 1
}

/** A ticket that a closed sprint left unfinished. */
export interface MovedOnTicket {
  id: string
  key: string
  title: string
  assignee?: string
  createdAt: string
  /** The name of the sprint that the ticket is in now; absent for one in the backlog. */
  sprint?: string
}

const SPRINT_TICKETS = `
  SELECT tickets.id, key, title, statuses.name AS status, category IS 'done' AS isDone, display_name AS assignee,
         created_at AS createdAt,
         coalesce((SELECT max(created_at) FROM ticket_status_events WHERE ticket_id = tickets.id), updated_at) AS movedAt,
         coalesce(category, 'todo') = 'todo' AND NOT EXISTS (
           SELECT 1 FROM ticket_status_events WHERE ticket_id = tickets.id) AS isWaiting
  FROM sprints JOIN tickets ON tickets.connection_id = sprints.connection_id AND sprint_id = sprints.id
  LEFT JOIN statuses ON statuses.id = status_id
  LEFT JOIN users ON users.id = assignee_id
  WHERE sprints.id = ? AND deleted_at IS NULL ORDER BY key`

/** The live tickets of a sprint, in the order of their keys as texts. */
export function listSprintTicketRows(sprintId: string): SprintTicketRow[] {
  return statement<SprintTicketRow>(SPRINT_TICKETS).all(sprintId).map(withoutNulls)
}

/**
 * The plus sign keeps SQLite from using the index by key, so that it takes the much smaller one of the tickets that
 * have left a sprint.
 */
const MOVED_ON = `
  SELECT tickets.id, key, title, display_name AS assignee, created_at AS createdAt, later.name AS sprint
  FROM sprints JOIN tickets ON tickets.connection_id = sprints.connection_id AND former_sprints_json IS NOT NULL
  LEFT JOIN sprints AS later ON later.id = sprint_id
  LEFT JOIN users ON users.id = assignee_id
  WHERE sprints.id = ? AND sprints.state = 'closed' AND deleted_at IS NULL
        AND sprints.id IN (SELECT value FROM json_each(former_sprints_json))
  ORDER BY +key`

/** The live tickets that the sprint's end found unfinished, in the order of their keys as texts. */
export function listTicketsMovedOn(sprintId: string): MovedOnTicket[] {
  return statement<MovedOnTicket>(MOVED_ON).all(sprintId).map(withoutNulls)
}

const LINKED_SHAS = `
  SELECT ticket_id, short_sha FROM commit_ticket_links JOIN git_commits ON git_commits.id = commit_id
  WHERE ticket_id IN (SELECT value FROM json_each(?)) AND suppressed = 0 AND uncounted = 0
  ORDER BY committed_at`

/** The short shas of the commits that are linked to each ticket, oldest first. */
export function codeEvidenceByTicket(ticketIds: readonly string[]): Map<string, string[]> {
  const shas = new Map<string, string[]>()
  const links = statement<[ticketId: string, sha: string]>(LINKED_SHAS).raw().all(JSON.stringify(ticketIds))
  for (const [ticketId, sha] of links) {
    const known = shas.get(ticketId)
    if (known) known.push(sha)
    else shas.set(ticketId, [sha])
  }
  return shas
}

const EARLIER_SPRINT = `
  SELECT id FROM sprints
  WHERE project_id = @projectId AND id <> @id AND coalesce(ends_at, starts_at) < @before
  ORDER BY coalesce(ends_at, starts_at) DESC LIMIT 1`

/** The project's sprint that ended last before that time. */
export function findSprintBefore({ id, projectId }: Sprint, before: string): string | undefined {
  return statement<string>(EARLIER_SPRINT).pluck().get({ id, projectId, before })
}
