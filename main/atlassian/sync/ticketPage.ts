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
  /** For the warning when it fails. */
  step: string
  query: TicketPageQuery
}

interface TicketPage extends JiraTicketPage {
  askedAt: string
}

/** Nothing after a failure, which ends the project's part in this run. */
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

/** `storeCursor` comes last: without it, the next run reads the page again. */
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

/** `askedAt` is when Jira was asked for them. */
export function storeTickets(run: JiraSyncRun, tickets: readonly Ticket[], askedAt: string): Promise<void> {
  return storeInPortions(run, tickets, (connectionId, portion) =>
    persistTicketPage(connectionId, withoutEdited(portion, askedAt)),
  )
}

/**
 * What the user changed while the page was on its way, or so shortly before that the search may not know of it, is newer
 * than the page. The next run reads it again.
 */
export function withoutEdited(tickets: readonly Ticket[], askedAt: string): Ticket[] {
  const settled = subtractOverlap(askedAt, SEARCH_LAG_MS)
  const justAfter = (time: string) => new Date(Date.parse(time) + 1).toISOString()
  // What is stored with a later time than Jira's was edited here. Long ago, the search would know of it by now.
  const unedited = selectNewerTickets(
    tickets.map(({ id, updatedAt }) => ({
      id,
      updatedAt: updatedAt < settled ? settled : justAfter(updatedAt),
    })),
  )
  const ids = new Set(unedited.map(({ id }) => id))
  return tickets.filter(({ id }) => ids.has(id))
}

/** More tickets at once would hold up the page's requests. */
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

/** A ticket that a search shows without a sprint may have one, and keeps it unless the options say otherwise. */
export function persistTicketPage(
  connectionId: string,
  tickets: readonly Ticket[],
  options?: UpsertTicketsOptions,
): void {
  upsertUsers(connectionId, usersFromTickets(tickets))
  softDeleteFormerKeyHolders(connectionId, tickets)
  upsertTickets(connectionId, tickets, options)
}

export function oldestTicketUpdatedAt(tickets: readonly Ticket[], current?: string): string | undefined {
  return tickets.reduce(
    (oldest, { updatedAt }) => (oldest === undefined || updatedAt < oldest ? updatedAt : oldest),
    current,
  )
}

/**
 * True when the last run has left the tickets as they are now, so that what was updated before them needs no second
 * reading. Shortly before that run its searches may have missed some among those that they found.
 */
export function isPageKnown({ lastSyncedAt }: ProjectSync, tickets: readonly Ticket[]): boolean {
  if (!lastSyncedAt) return false
  const settled = subtractOverlap(lastSyncedAt, SEARCH_LAG_MS)
  return tickets.every(({ updatedAt }) => updatedAt < settled) && !selectNewerTickets(tickets).length
}
