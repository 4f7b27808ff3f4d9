import type { Ticket } from '../../../shared/jira/jiraTickets'
import { inTransaction, statement, writeAll } from '../database'
import { nextTurn } from '../nextTurn'
import { SELECT_TICKETS, type TicketRow, ticketMapper, ticketRecords } from './ticketRecords'

/** Jira gives the keys of a deleted project again when the project is made anew. */
const RELEASE_KEY = `
  UPDATE tickets SET key = key || '~' || external_id
  WHERE connection_id = @connectionId AND key = @key AND external_id <> @externalId AND deleted_at IS NOT NULL`

/** The rank is the backlog's order as it was arranged here; Jira's own records do not carry it. */
const UPSERT_TICKET = `
  INSERT INTO tickets (id, connection_id, project_id, sprint_id, provider_id, external_id, url, key, title,
                       description_md, status_id, assignee_id, reporter_id, priority, labels_json,
                       custom_fields_json, former_sprints_json, created_at, updated_at)
  VALUES (@id, @connectionId, @projectId, @sprintId, @providerId, @externalId, @url, @key, @title,
          @description, @statusId, @assigneeId, @reporterId, @priority, @labels,
          @customFields, @formerSprints, @createdAt, @updatedAt)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    project_id = excluded.project_id,
    sprint_id = CASE WHEN @sprintAuthoritative THEN excluded.sprint_id
                     WHEN sprint_id IN (SELECT value FROM json_each(excluded.former_sprints_json)) THEN excluded.sprint_id
                     ELSE coalesce(excluded.sprint_id, sprint_id) END,
    former_sprints_json = excluded.former_sprints_json,
    url = excluded.url, key = excluded.key, title = excluded.title, description_md = excluded.description_md,
    status_id = excluded.status_id, assignee_id = excluded.assignee_id, reporter_id = excluded.reporter_id,
    priority = excluded.priority, labels_json = excluded.labels_json,
    custom_fields_json =
      CASE WHEN project_id = excluded.project_id AND excluded.custom_fields_json ->> 'rank' IS NULL
                AND custom_fields_json ->> 'rank' IS NOT NULL
           THEN json_set(excluded.custom_fields_json, '$.rank', custom_fields_json ->> 'rank')
           ELSE excluded.custom_fields_json END,
    created_at = excluded.created_at, updated_at = excluded.updated_at, deleted_at = NULL`

export interface UpsertTicketsOptions {
  /** Whether the tickets were read one by one. One without a sprint then loses the one that it has here. */
  sprintAuthoritative?: boolean
}

/**
 * Shows the links of returning tickets again, but none that a person removed: such a link is a manual one without
 * confidence.
 */
const RESTORE_LINKS = `
  UPDATE commit_ticket_links SET suppressed = 0
  WHERE ticket_id IN (SELECT value FROM json_each(?)) AND suppressed = 1
        AND (link_source <> 'manual' OR confidence IS NOT NULL)`

const DELETED_TICKETS = `
  SELECT id FROM tickets WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NOT NULL`

/** A ticket that was deleted here returns, with the links to its commits. */
export function upsertTickets(
  connectionId: string,
  tickets: readonly Ticket[],
  { sprintAuthoritative = false }: UpsertTicketsOptions = {},
): void {
  const release = statement(RELEASE_KEY)
  const upsert = statement(UPSERT_TICKET)
  inTransaction(() => {
    const returning = statement<string>(DELETED_TICKETS)
      .pluck()
      .all(JSON.stringify(tickets.map(({ id }) => id)))
    if (returning.length) statement(RESTORE_LINKS).run(JSON.stringify(returning))
    for (const ticket of tickets) {
      const { externalId } = ticket.source
      release.run({ connectionId, externalId, key: ticket.key })
      upsert.run({
        id: ticket.id,
        connectionId,
        projectId: ticket.projectId,
        sprintId: ticket.sprint?.id ?? null,
        sprintAuthoritative: sprintAuthoritative ? 1 : 0,
        providerId: ticket.source.providerId,
        externalId,
        url: ticket.source.url,
        key: ticket.key,
        title: ticket.title,
        description: ticket.description.body,
        statusId: ticket.status.id,
        assigneeId: ticket.assignee?.id ?? null,
        reporterId: ticket.reporter?.id ?? null,
        priority: ticket.priority ?? null,
        labels: JSON.stringify(ticket.labels),
        customFields: JSON.stringify(ticket.customFields),
        formerSprints: ticket.formerSprintIds ? JSON.stringify(ticket.formerSprintIds) : null,
        createdAt: ticket.createdAt,
        updatedAt: ticket.updatedAt,
      })
    }
  })
}

const TICKETS_READ_AT_ONCE = 500

/** Newest update first; without a connection, the tickets of all. */
export function listTicketsFromDb(connectionId?: string): Ticket[] {
  const live = `${SELECT_TICKETS} WHERE deleted_at IS NULL`
  const rows =
    connectionId === undefined
      ? statement<TicketRow>(`${live} ORDER BY updated_at DESC`).all()
      : statement<TicketRow>(`${live} AND connection_id = ? ORDER BY updated_at DESC`).all(connectionId)
  return ticketRecords(rows)
}

const CHOSEN_ROWS = `
  SELECT rowid FROM tickets
  WHERE connection_id = @connectionId AND deleted_at IS NULL
        AND (@projectId = '' OR project_id = @projectId) AND project_id <> @exceptProjectId`

/** The plus sign leaves the choice to the index of the ids. */
const ROWS_BY_ID = `
  SELECT rowid FROM tickets
  WHERE +connection_id = @connectionId AND deleted_at IS NULL AND id IN (SELECT value FROM json_each(@ids))`

const FIRST_CHOSEN_ROWS = `
  ${CHOSEN_ROWS} AND rowid IN (
    ${CHOSEN_ROWS}
    ORDER BY sprint_id IN (SELECT id FROM sprints WHERE state = 'active') DESC, updated_at DESC LIMIT @limit)`

interface TicketChoice {
  projectId?: string
  exceptProjectId?: string
  /** At most so many, of which the tickets of active sprints are taken first, then the newest. */
  limit?: number
  ids?: readonly string[]
}

const LISTED_TICKETS = `
  ${SELECT_TICKETS}
  JOIN (SELECT value AS listed, key AS place FROM json_each(?)) ON tickets.rowid = listed
  WHERE deleted_at IS NULL ORDER BY place`

/**
 * The connection's live tickets, or those chosen among them, newest update first. Other work gets its turns while
 * thousands are read.
 */
export function readTicketsFromDb(
  connectionId: string,
  { projectId = '', exceptProjectId = '', limit, ids }: TicketChoice = {},
): Promise<Ticket[]> {
  const rows = ids ? ROWS_BY_ID : limit === undefined ? CHOSEN_ROWS : FIRST_CHOSEN_ROWS
  const newestFirst = statement<number>(`${rows} ORDER BY updated_at DESC`).pluck()
  return readTicketsByRow(
    newestFirst.all({ connectionId, projectId, exceptProjectId, limit, ids: JSON.stringify(ids) }),
  )
}

/** In the given order, without those that are deleted meanwhile. */
export async function readTicketsByRow(rows: readonly number[]): Promise<Ticket[]> {
  const toTicket = ticketMapper()
  const tickets: Ticket[] = []
  for (let start = 0; start < rows.length; start += TICKETS_READ_AT_ONCE) {
    if (start > 0) await nextTurn()
    const listed = JSON.stringify(rows.slice(start, start + TICKETS_READ_AT_ONCE))
    for (const row of statement<TicketRow>(LISTED_TICKETS).all(listed)) tickets.push(toTicket(row))
  }
  return tickets
}

export function getTicketFromDb(ticketId: string): Ticket | undefined {
  return ticketRecords(
    statement<TicketRow>(`${SELECT_TICKETS} WHERE id = ? AND deleted_at IS NULL`).all(ticketId),
  )[0]
}

export function listTicketIdsForSprintFromDb(connectionId: string, sprintId: string): Set<string> {
  const rows = statement<{ id: string }>(
    'SELECT id FROM tickets WHERE connection_id = ? AND sprint_id = ? AND deleted_at IS NULL',
  ).all(connectionId, sprintId)
  return new Set(rows.map(({ id }) => id))
}

const STORED_AS_GIVEN = `
  SELECT tickets.id FROM json_each(?) AS given
  JOIN tickets ON tickets.id = given.value ->> 'id' AND updated_at >= given.value ->> 'updatedAt'
  WHERE deleted_at IS NULL`

/** The tickets that aren't stored, or only as they were before their last update. */
export function selectNewerTickets<Known extends Pick<Ticket, 'id' | 'updatedAt'>>(
  tickets: readonly Known[],
): Known[] {
  const given = JSON.stringify(tickets.map(({ id, updatedAt }) => ({ id, updatedAt })))
  const stored = new Set(statement<string>(STORED_AS_GIVEN).pluck().all(given))
  return tickets.filter(({ id }) => !stored.has(id))
}

const ASSIGN_SPRINT = `
  UPDATE tickets SET sprint_id = @sprintId
  WHERE connection_id = @connectionId AND id IN (SELECT value FROM json_each(@ticketIds))
        AND (@state <> 'closed' OR @sprintId NOT IN (SELECT value FROM json_each(coalesce(former_sprints_json, '[]')))
             AND (sprint_id IS NULL OR sprint_id NOT IN (
               SELECT id FROM sprints
               WHERE connection_id = @connectionId AND (state <> 'closed' OR ends_at > @endsAt))))`

/**
 * Jira goes on listing a ticket in a closed sprint that it has left, and here it stays where it went.
 * `ticketIds` replace the sprint's tickets unless they are only a part of them.
 */
export function setSprintTickets(
  connectionId: string,
  { id: sprintId, state, endsAt = null }: { id: string; state: string; endsAt?: string | null },
  ticketIds: readonly string[],
  { isPart = false } = {},
): void {
  inTransaction(() => {
    if (!isPart) clearTicketSprintAssignments(connectionId, sprintId, ticketIds)
    const values = { connectionId, sprintId, state, endsAt, ticketIds: JSON.stringify(ticketIds) }
    statement(ASSIGN_SPRINT).run(values)
  })
}

const CLEAR_SPRINT = `
  UPDATE tickets SET sprint_id = NULL
  WHERE connection_id = ? AND sprint_id = ? AND id NOT IN (SELECT value FROM json_each(?))`

/**
 * Takes all tickets out of a sprint but those in `keptIds`: if one of them left and came back, that would count as a
 * change.
 */
export function clearTicketSprintAssignments(
  connectionId: string,
  sprintId: string,
  keptIds: readonly string[] = [],
): number {
  return statement(CLEAR_SPRINT).run(connectionId, sprintId, JSON.stringify(keptIds)).changes
}

type TicketState = Pick<Ticket, 'key' | 'updatedAt'>

const LIVE_TICKETS = `
  SELECT external_id AS externalId, key, updated_at AS updatedAt FROM tickets
  WHERE connection_id = ? AND project_id = ? AND deleted_at IS NULL`

/** The project's live tickets by Jira's own ids. */
export function listLiveTicketsOfProject(connectionId: string, projectId: string): Map<string, TicketState> {
  const rows = statement<TicketState & { externalId: string }>(LIVE_TICKETS).all(connectionId, projectId)
  return new Map(rows.map(({ externalId, ...state }) => [externalId, state]))
}

const MARK_TICKETS = `
  UPDATE tickets SET deleted_at = @now
  WHERE connection_id = @connectionId AND external_id IN (SELECT value FROM json_each(@missing))`

/** `reportedExternalIds` has to be the whole list of the project's tickets in Jira. */
export function softDeleteMissingTicketsForProject(
  connectionId: string,
  projectId: string,
  reportedExternalIds: ReadonlySet<string>,
): number {
  const live = listLiveTicketsOfProject(connectionId, projectId)
  const missing = [...live.keys()].filter(id => !reportedExternalIds.has(id))
  if (!missing.length) return 0
  inTransaction(() => {
    const now = new Date().toISOString()
    statement(MARK_TICKETS).run({ connectionId, missing: JSON.stringify(missing), now })
    suppressLinksOfDeletedTickets(connectionId, projectId)
  })
  return missing.length
}

const MARK_FORMER_HOLDERS = `
  UPDATE tickets SET deleted_at = @now
  WHERE connection_id = @connectionId AND key = @key AND external_id <> @externalId AND deleted_at IS NULL`

/**
 * Marks tickets as deleted whose keys Jira has just given with other tickets. They were deleted there, or have new keys
 * themselves and come back with those.
 */
export function softDeleteFormerKeyHolders(connectionId: string, tickets: readonly Ticket[]): void {
  const now = new Date().toISOString()
  writeAll(
    MARK_FORMER_HOLDERS,
    tickets.map(({ key, source: { externalId } }) => ({ connectionId, key, externalId, now })),
  )
}

const SUPPRESS_LINKS = `
  UPDATE commit_ticket_links SET suppressed = 1
  WHERE suppressed = 0 AND ticket_id IN (
    SELECT id FROM tickets
    WHERE connection_id = @connectionId AND deleted_at IS NOT NULL
          AND (@projectId IS NULL OR project_id = @projectId))`

/** Hides the links between commits and deleted tickets, of a project or of the whole connection. */
export function suppressLinksOfDeletedTickets(connectionId: string, projectId?: string): void {
  statement(SUPPRESS_LINKS).run({ connectionId, projectId: projectId ?? null })
}
