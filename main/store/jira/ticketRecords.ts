/*
 * Turns rows of the tickets table into `Ticket` records. Queries begin with `SELECT_TICKETS`,
 * whose column names match `TicketRow`, and callers append their own joins, conditions and order.
 * A finished list goes through `ticketRecords`, while a reader that works in steps makes one
 * `ticketMapper` and keeps it for all of them. Status, people and sprint arrive as ids, and rows
 * that share an id share its lookup.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { inOneReading } from '../database'
import { lookUpOnce } from '../lookUpOnce'
import { syncScopes } from '../sync/syncScopes'
import { getStatusFromDb } from './jiraStatuses'
import { getUserFromDb } from './jiraUsers'
import { getSprintFromDb } from './sprints'

export interface TicketRow {
  id: string
  projectId: string
  sprintId: string | null
  formerSprints: string | null
  providerId: string
  externalId: string
  url: string
  key: string
  title: string
  description: string
  statusId: string
  assigneeId: string | null
  reporterId: string | null
  priority: Ticket['priority'] | null
  labels: string
  customFields: string
  createdAt: string
  updatedAt: string
  /**
   * Null when no sync record says that the ticket's comments were read, even if some are stored; 0
   * means that they were read and there are none.
   */
  commentCount: number | null
}

/** The names that a ticket's record also holds are added by `ticketRecords`. */
export const SELECT_TICKETS = `
  SELECT id, project_id AS projectId, sprint_id AS sprintId,
         former_sprints_json AS formerSprints, provider_id AS providerId,
         external_id AS externalId, url, key, title, description_md AS description, status_id AS statusId,
         assignee_id AS assigneeId, reporter_id AS reporterId, priority, labels_json AS labels,
         custom_fields_json AS customFields, created_at AS createdAt, updated_at AS updatedAt,
         CASE WHEN EXISTS (
           SELECT 1 FROM sync_metadata AS reading
           WHERE reading.connection_id = tickets.connection_id
                 AND reading.scope = '${syncScopes.comments}' || tickets.id
         ) THEN (SELECT count(*) FROM comments WHERE ticket_id = tickets.id) END AS commentCount
  FROM tickets`

export function ticketRecords(rows: TicketRow[]): Ticket[] {
  return inOneReading(() => rows.map(ticketMapper()))
}

/** Makes the mapper for one list of tickets, in however many steps that is read. */
export function ticketMapper(): (row: TicketRow) => Ticket {
  // These lookups last as long as the mapper, so a name changed halfway through a long read may
  // not show in its later steps.
  const status = lookUpOnce(getStatusFromDb)
  const person = lookUpOnce(getUserFromDb)
  const sprint = lookUpOnce(findSprint)
  return row => {
    const ticket: Ticket = {
      id: row.id,
      projectId: row.projectId,
      source: { providerId: row.providerId, externalId: row.externalId, url: row.url },
      key: row.key,
      title: row.title,
      description: { format: 'markdown', body: row.description },
      status: status(row.statusId),
      labels: JSON.parse(row.labels),
      children: [],
      customFields: JSON.parse(row.customFields),
      createdAt: row.createdAt,
      updatedAt: row.updatedAt,
    }
    // Optional members are left off rather than set to undefined, which a strict comparison tells
    // apart.
    if (row.assigneeId) ticket.assignee = person(row.assigneeId)
    if (row.reporterId) ticket.reporter = person(row.reporterId)
    if (row.priority) ticket.priority = row.priority
    // Compared with null because 0 is falsy, yet a count worth keeping.
    if (row.commentCount !== null) ticket.commentCount = row.commentCount
    // An id whose sprint is not stored leaves the ticket without a sprint, just as a missing id
    // does.
    const itsSprint = row.sprintId && sprint(row.sprintId)
    if (itsSprint) ticket.sprint = itsSprint
    if (row.formerSprints) ticket.formerSprintIds = JSON.parse(row.formerSprints)
    return ticket
  }
}

/** Gives null for a sprint that is no longer stored, which `lookUpOnce` remembers, unlike undefined. */
function findSprint(sprintId: string): Ticket['sprint'] | null {
  const sprint = getSprintFromDb(sprintId)
  return sprint ? { id: sprint.id, name: sprint.name } : null
}
