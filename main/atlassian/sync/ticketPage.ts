import type { Ticket } from '../../../shared/jira/jiraTickets'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { upsertUsers } from '../../store/jira/jiraUsers'
import {
  selectNewerTickets,
  softDeleteFormerKeyHolders,
  type UpsertTicketsOptions,
  upsertTickets,
} from '../../store/jira/tickets'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { type JiraTicketPage, listJiraTicketPage, type TicketPageQuery } from '../jira/tickets'
import { usersFromTickets } from '../jira/usersOf'
import { type JiraSyncRun, report } from './jiraRun'
import { JIRA_SYNC_PAGE_SIZE, type ProjectSync } from './projectCursor'

/** Jira's search may show a change a while after it was made. */
export const SEARCH_LAG_MS = 300_000
const TICKETS_STORED_AT_ONCE = 25

interface PageReading {
  message: string
  /** What the warning calls the step if it fails. */
  step: string
  query: TicketPageQuery
}

interface TicketPage extends JiraTicketPage {
  /** When Jira was asked for the page. */
  askedAt: string
}

/**
 * Reads one page of a project's tickets. Returns nothing after a failure, which ends the project's part in this run.
 */
export async function readTicketPage(
  run: JiraSyncRun,
  { project }: ProjectSync,
  { message, step, query }: PageReading,
): Promise<TicketPage | undefined> {
  stopIfAsked(run)
  report(run, { phase: 'tickets', message, projectId: project.id })
  const askedAt = serviceTime(run)
  try {
    const search = { maxResults: JIRA_SYNC_PAGE_SIZE, ...query }
    const page = await listJiraTicketPage(run, [project.key], search)
    return { ...page, askedAt }
  } catch (error) {
    warnOfFailure(run, `${project.key}: ${step} failed`, error)
    return undefined
  }
}

/**
 * Stores a page of tickets, then how far the project is read. In this order, a page that couldn't be stored is read
 * again by the next run.
 */
export async function storeTicketPage(
  run: JiraSyncRun,
  sync: ProjectSync,
  { tickets, askedAt }: TicketPage,
  storeCursor?: (connectionId: string, sync: ProjectSync) => void,
): Promise<void> {
  for (const counters of [run, sync]) {
    counters.pagesSynced += 1
    counters.ticketsSynced += tickets.length
  }
  await storeTickets(run, tickets, askedAt)
  if (storeCursor) await store(run, connectionId => storeCursor(connectionId, sync))
}

/** Stores tickets, but for those that were edited here since Jira was asked for them at `askedAt`. */
export function storeTickets(run: JiraSyncRun, tickets: readonly Ticket[], askedAt: string): Promise<void> {
  return storeInPortions(run, tickets, (connectionId, portion) =>
    persistTicketPage(connectionId, withoutEdited(portion, askedAt)),
  )
}

/**
 * Leaves out the tickets that the user changed while the page was on its way, or so shortly before that Jira's search
 * may not know of it: what is stored of them is newer than the page. The next run reads them again.
 */
export function withoutEdited(tickets: readonly Ticket[], askedAt: string): Ticket[] {
  const settled = subtractOverlap(askedAt, SEARCH_LAG_MS)
  const justAfter = (time: string) => new Date(Date.parse(time) + 1).toISOString()
  // A ticket that is stored with a later time than Jira gives was edited here. If that was before `settled`, the search
  // knows of the edit by now, and Jira's ticket counts.
  const unedited = selectNewerTickets(
    tickets.map(({ id, updatedAt }) => ({
      id,
      updatedAt: updatedAt < settled ? settled : justAfter(updatedAt),
    })),
  )
  const ids = new Set(unedited.map(({ id }) => id))
  return tickets.filter(({ id }) => ids.has(id))
}

/** Stores tickets a few at a time, since more of them at once would hold up the requests of the window. */
export async function storeInPortions(
  run: JiraSyncRun,
  tickets: readonly Ticket[],
  persist: (connectionId: string, portion: readonly Ticket[]) => void,
): Promise<void> {
  for (let start = 0; start < tickets.length; start += TICKETS_STORED_AT_ONCE) {
    const portion = tickets.slice(start, start + TICKETS_STORED_AT_ONCE)
    await store(run, connectionId => persist(connectionId, portion))
  }
}

/**
 * Stores tickets with the people that they name. One that a search shows without a sprint may have one, and keeps it
 * unless the options say otherwise.
 */
export function persistTicketPage(
  connectionId: string,
  tickets: readonly Ticket[],
  options?: UpsertTicketsOptions,
): void {
  upsertUsers(connectionId, usersFromTickets(tickets))
  softDeleteFormerKeyHolders(connectionId, tickets)
  upsertTickets(connectionId, tickets, options)
}

/** When the least recently updated of the tickets was updated, or `current` if that is earlier. */
export function oldestTicketUpdatedAt(tickets: readonly Ticket[], current?: string): string | undefined {
  return tickets.reduce(
    (oldest, { updatedAt }) => (oldest === undefined || updatedAt < oldest ? updatedAt : oldest),
    current,
  )
}

/**
 * Whether the last run has left all tickets of a page as they are now, so that those that were updated before them
 * needn't be read again. Tickets from shortly before that run don't prove it, since its searches may have missed others
 * of that time.
 */
export function isPageKnown({ lastSyncedAt }: ProjectSync, tickets: readonly Ticket[]): boolean {
  if (!lastSyncedAt) return false
  const settled = subtractOverlap(lastSyncedAt, SEARCH_LAG_MS)
  return tickets.every(({ updatedAt }) => updatedAt < settled) && !selectNewerTickets(tickets).length
}
