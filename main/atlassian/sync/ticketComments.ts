/*
 * Brings the stored comments of the selected projects' tickets up to date with Jira.
 * `syncProjectComments` chooses the tickets, then reads each one from Jira and hands the reading
 * to `storeTicketComments` in a single `store` call. The start of a reading is saved as `syncedAt`
 * and becomes the `since` of the ticket's next reading, so it must never be later than what was
 * really read.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { serviceTime } from '../../http/serviceTime'
import { deleteComments, listCommentIds, upsertComments } from '../../store/jira/comments'
import { upsertUsers } from '../../store/jira/jiraUsers'
import {
  listTicketsWithNewComments,
  listTicketsWithUnreadComments,
  type TicketForComments,
} from '../../store/jira/ticketsForComments'
import { nextTurn } from '../../store/nextTurn'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { hasToStop, store, warnOfFailure, workOn } from '../../sync/run'
import { getJiraAccount } from '../jira/account'
import { type CommentReading, listJiraComments } from '../jira/comments'
import { usersFromComments } from '../jira/usersOf'
import { type JiraSyncRun, report } from './jiraRun'

const MAX_COMMENT_BACKFILL_TICKETS_PER_SYNC = 100
const HOUR_MS = 3_600_000

/** What is known of a ticket's comments here. */
interface CommentRecord {
  ticketId: string
  ticketKey: string
  syncedAt: string
  /**
   * Counts the comments of the latest reading, which may be fewer than the ticket has if only
   * those since a time were asked for.
   */
  commentCount: number
}

export const ticketCommentSyncScope = (ticketId: string) => syncScopes.comments + ticketId

export function getTicketCommentsSyncedAt(connectionId: string, ticketId: string): string | undefined {
  return getSyncMetadata<CommentRecord>(connectionId, ticketCommentSyncScope(ticketId))?.syncedAt
}

interface TicketCommentReading extends CommentReading {
  ticket: Pick<Ticket, 'id' | 'key'>
  startedAt: string
  /** The ids of comments that are stored here, but no longer in Jira. */
  deletedIds: string[]
}

/** Reads all of a ticket's comments in Jira, or those since a time. */
export async function readTicketComments(
  site: Site,
  ticket: Pick<Ticket, 'id' | 'key'>,
  since?: string,
): Promise<TicketCommentReading> {
  // The time is taken before the request: what is written while it is answered belongs to the next reading.
  const startedAt = serviceTime(site)
  // Taken before the request, so that a comment stored here in the meantime isn't mistaken for a
  // deleted one.
  const heldIds = listCommentIds(ticket.id)
  const reading = await listJiraComments(site, ticket, { since })
  const listed = new Set(reading.comments.map(({ id }) => id))
  // A partial reading proves no deletion. With comments 1 and 2 held and a complete list of 2 and
  // 3, comment 1 is deleted.
  const deletedIds = reading.isComplete ? heldIds.filter(id => !listed.has(id)) : []
  // Someone who isn't signed in is told of no comments, and only this request says so.
  if (deletedIds.length > 0) await getJiraAccount(site)
  return { ...reading, ticket, startedAt, deletedIds }
}

/**
 * Writes without awaiting anything, as it runs inside the callback of `store`. The record comes
 * last, after the comments that its time vouches for.
 */
export function storeTicketComments(
  connectionId: string,
  { ticket, startedAt, comments, deletedIds }: TicketCommentReading,
): void {
  upsertUsers(connectionId, usersFromComments(comments))
  upsertComments(connectionId, ticket.id, comments)
  deleteComments(deletedIds)
  const record: CommentRecord = {
    ticketId: ticket.id,
    ticketKey: ticket.key,
    syncedAt: startedAt,
    commentCount: comments.length,
  }
  saveSyncMetadata(connectionId, 'jira', ticketCommentSyncScope(ticket.id), record)
}

export async function syncProjectComments(run: JiraSyncRun, windowHours = 24): Promise<void> {
  if (hasToStop(run)) return
  const tickets = await selectTicketsForCommentSync(run, windowHours)
  const counts = await workOn(run, tickets, async ({ id, key, projectId, syncedAt }) => {
    report(run, { phase: 'comments', message: `Syncing comments for ${key}`, projectId })
    try {
      // A ticket whose comments were never read has no `syncedAt`, and so gets all of them read.
      const reading = await readTicketComments(run, { id, key }, syncedAt ?? undefined)
      await store(run, connectionId => storeTicketComments(connectionId, reading))
      return reading.comments.length
    } catch (error) {
      // If the reading failed, nothing was stored and `syncedAt` is still the former one, so a
      // later run asks for the same span again.
      warnOfFailure(run, `${key}: comment sync failed`, error)
      return 0
    }
  })
  // An item that yielded no result counts as 0.
  const total = counts.reduce<number>((sum, count = 0) => sum + count, 0)
  report(run, { phase: 'comments', message: `Synced ${total.toLocaleString()} comments` })
}

/** Chooses the tickets that changed within the window, then some of those whose comments were never read. */
async function selectTicketsForCommentSync(
  run: JiraSyncRun,
  windowHours: number,
): Promise<TicketForComments[]> {
  const limit = MAX_COMMENT_BACKFILL_TICKETS_PER_SYNC
  // With the default of 24 hours, this is 86,400,000 ms ago.
  const since = new Date(Date.now() - windowHours * HOUR_MS).toISOString()
  const changed: TicketForComments[] = []
  const unread: TicketForComments[] = []
  for (const { id } of run.selectedProjects) {
    await nextTurn()
    changed.push(...listTicketsWithNewComments(run.connection.id, id, since))
    await nextTurn()
    // Any one project may fill the limit by itself, so the merged list has to be cut again below:
    // three projects with 80 such tickets each give 240, of which 100 stay.
    unread.push(...listTicketsWithUnreadComments(run.connection.id, id, since, limit))
  }
  // The limit holds for the backfill alone. Tickets that changed within the window are all taken,
  // and go first.
  return [...changed.sort(newestFirst), ...unread.sort(newestFirst).slice(0, limit)]
}

/**
 * Compares the times as strings, which is right as long as they share one ISO format in UTC.
 */
function newestFirst(one: TicketForComments, other: TicketForComments): number {
  return one.updatedAt < other.updatedAt ? 1 : -1
}
