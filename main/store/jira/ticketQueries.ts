import type { StatusCategory, Ticket } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'
import { FINISHED_AT } from '../insights/completions'
import { containsPattern, matchEveryWord } from '../searchTerms'
import { SELECT_TICKETS, type TicketRow, ticketRecords } from './ticketRecords'
import { type TicketScope, ticketScopeSql } from './ticketScope'

export function countTicketsForScope(scope: TicketScope): number {
  return statement<{ count: number }>(
    `SELECT count(*) AS count FROM tickets WHERE ${ticketScopeSql(scope)}`,
  ).get(scope)!.count
}

/** Categories without tickets are left out. */
export function countTicketsByStatusCategoryForScope(scope: TicketScope): Map<StatusCategory, number> {
  const rows = statement<{ category: StatusCategory; count: number }>(`
    SELECT coalesce(category, 'other') AS category, count(*) AS count
    FROM tickets LEFT JOIN statuses ON statuses.id = status_id
    WHERE ${ticketScopeSql(scope)} GROUP BY 1`).all(scope)
  return new Map(rows.map(({ category, count }) => [category, count]))
}

/** Both times are included. */
export function countDoneTicketsUpdatedWithin(scope: TicketScope, since: string, until: string): number {
  return statement<number>(`
    SELECT count(*) FROM tickets
    WHERE ${ticketScopeSql(scope)} AND updated_at BETWEEN @since AND @until
          AND status_id IN (SELECT id FROM statuses WHERE category = 'done')`)
    .pluck()
    .get({ ...scope, since, until })!
}

/** The tickets that are urgent or under way. */
export function listAttentionTicketsForScope(scope: TicketScope, limit = 8): Ticket[] {
  return listTickets(
    `${ticketScopeSql(scope)} AND (
       priority IN ('highest', 'high') OR status_id IN (SELECT id FROM statuses WHERE category = 'in_progress'))
     ORDER BY CASE priority WHEN 'highest' THEN 0 WHEN 'high' THEN 1 ELSE 2 END, updated_at DESC
     LIMIT @limit`,
    { ...scope, limit },
  )
}

export interface ListTicketsOptions {
  statusCategory?: string
  /** Part of the assignee's name. */
  assigneeContains?: string
  limit?: number
}

export function listTicketsForScope(
  scope: TicketScope,
  { statusCategory, assigneeContains, limit = 50 }: ListTicketsOptions = {},
): Ticket[] {
  const conditions = [ticketScopeSql(scope)]
  const person = assigneeContains?.trim()
  if (statusCategory !== undefined)
    conditions.push('status_id IN (SELECT id FROM statuses WHERE category = @statusCategory)')
  if (person) conditions.push('assignee_id IN (SELECT value FROM json_each(@assignees))')
  return listTickets(`${conditions.join(' AND ')} ORDER BY updated_at DESC LIMIT @limit`, {
    ...scope,
    statusCategory,
    assignees: person && JSON.stringify(findUserIds(person)),
    limit,
  })
}

/** The people whose name contains the text. The database isn't asked, since it takes "É" and "é" for two letters. */
function findUserIds(text: string): string[] {
  const part = text.replaceAll('%', '').trim().toLowerCase()
  return statement<{ id: string; name: string }>('SELECT id, display_name AS name FROM users')
    .all()
    .flatMap(({ id, name }) => (name.toLowerCase().includes(part) ? id : []))
}

/** Finds a ticket by its id, or by its key in any case. */
export function findTicketInScope(scope: TicketScope, reference: string): Ticket | undefined {
  const found = (condition: string) =>
    listTickets(`${ticketScopeSql(scope)} AND ${condition} LIMIT 1`, {
      ...scope,
      reference: reference.trim(),
    })[0]
  return found('tickets.id = @reference') ?? found('tickets.key = @reference COLLATE NOCASE')
}

interface TicketSearch extends TicketScope {
  query: string
  limit?: number
}

/** Best match first; when the words are nowhere found together, tickets that hold the query as it stands. */
export function searchTicketsFromDb({ query, limit = 25, ...scope }: TicketSearch): Ticket[] {
  const match = matchEveryWord(query)
  if (!match) return []
  const matching = statement<TicketRow>(`
    ${SELECT_TICKETS}
    JOIN (SELECT rowid AS found, rank FROM tickets_fts WHERE tickets_fts MATCH @match) ON tickets.rowid = found
    WHERE ${ticketScopeSql(scope)} ORDER BY rank LIMIT @limit`)
  const found = ticketRecords(matching.all({ ...scope, match, limit }))
  if (found.length) return found
  return listTickets(
    `${ticketScopeSql(scope)} AND (key LIKE @pattern OR title LIKE @pattern OR description_md LIKE @pattern
       OR labels_json LIKE @pattern)
     ORDER BY updated_at DESC LIMIT @limit`,
    { ...scope, pattern: containsPattern(query), limit },
  )
}

interface AssigneeCountOptions {
  /** Bounds of the last update, both included; with `doneOnly`, the ticket was finished within them, too. */
  since?: string
  until?: string
  doneOnly?: boolean
}

/** Only the beginning is compared with the time of finishing: no ticket is finished after its last update. */
const COUNT_FOR_ASSIGNEE = `
  SELECT count(*) AS count FROM tickets
  WHERE connection_id = @connectionId AND assignee_id = @userId AND deleted_at IS NULL
        AND (@since IS NULL OR updated_at >= @since) AND (@until IS NULL OR updated_at <= @until)
        AND (NOT @doneOnly OR status_id IN (SELECT id FROM statuses WHERE category = 'done')
             AND (@since IS NULL OR ${FINISHED_AT} >= @since))`

export function countTicketsForAssignee(
  connectionId: string,
  userId: string,
  { since, until, doneOnly }: AssigneeCountOptions = {},
): number {
  const count = statement<{ count: number }>(COUNT_FOR_ASSIGNEE).get({
    connectionId,
    userId,
    since: since ?? null,
    until: until ?? null,
    doneOnly: doneOnly ? 1 : 0,
  })
  return count!.count
}

function listTickets(condition: string, values: object): Ticket[] {
  return ticketRecords(statement<TicketRow>(`${SELECT_TICKETS} WHERE ${condition}`).all(values))
}
