/*
 * Answers two questions about live tickets: which project each of the given ones belongs to, and
 * which project of a connection has the most.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'

/**
 * The rows come in no promised order, so they have to be matched by id and not by position.
 */
const SELECT_PROJECTS = `
  SELECT id, project_id AS projectId FROM tickets
  WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL`

/** Tickets that aren't stored are left out. */
export function listTicketProjects(ticketIds: readonly string[]): Pick<Ticket, 'id' | 'projectId'>[] {
  return statement<Pick<Ticket, 'id' | 'projectId'>>(SELECT_PROJECTS).all(JSON.stringify(ticketIds))
}

/**
 * Projects with equally many tickets are ordered by id, which keeps the answer stable; without
 * live tickets there is no row and the result is undefined.
 */
const LARGEST_PROJECT = `
  SELECT project_id FROM tickets WHERE connection_id = ? AND deleted_at IS NULL
  GROUP BY project_id ORDER BY count(*) DESC, project_id LIMIT 1`

/** The one with the most tickets. */
export function findLargestProjectId(connectionId: string): string | undefined {
  return statement<string>(LARGEST_PROJECT).pluck().get(connectionId)
}
