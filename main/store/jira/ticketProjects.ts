import type { Ticket } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'

const SELECT_PROJECTS = `
  SELECT id, project_id AS projectId FROM tickets
  WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL`

/** Tickets that aren't stored are left out. */
export function listTicketProjects(ticketIds: readonly string[]): Pick<Ticket, 'id' | 'projectId'>[] {
  return statement<Pick<Ticket, 'id' | 'projectId'>>(SELECT_PROJECTS).all(JSON.stringify(ticketIds))
}
