import { serviceTime } from '../../http/serviceTime'
import { upsertComments } from '../../store/jira/comments'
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
import { listJiraComments } from '../jira/comments'
import { usersFromComments } from '../jira/usersOf'
import { type JiraSyncRun, report } from './jiraRun'

const MAX_COMMENT_BACKFILL_TICKETS_PER_SYNC = 100
const HOUR_MS = 3_600_000

/** What is known of a ticket's comments here. */
interface CommentRecord {
  ticketId: string
  ticketKey: string
  syncedAt: string
  commentCount: number
}

export const ticketCommentSyncScope = (ticketId: string) => syncScopes.comments + ticketId

export function getTicketCommentsSyncedAt(connectionId: string, ticketId: string): string | undefined {
  return getSyncMetadata<CommentRecord>(connectionId, ticketCommentSyncScope(ticketId))?.syncedAt
}

export function saveCommentRecord(connectionId: string, record: CommentRecord): void {
  saveSyncMetadata(connectionId, 'jira', ticketCommentSyncScope(record.ticketId), record)
}

/** Comments that were removed in Jira stay here. */
export async function syncProjectComments(run: JiraSyncRun, windowHours = 24): Promise<void> {
  if (hasToStop(run)) return
  const tickets = await selectTicketsForCommentSync(run, windowHours)
  const counts = await workOn(run, tickets, async ({ id, key, projectId, syncedAt }) => {
    report(run, { phase: 'comments', message: `Syncing comments for ${key}`, projectId })
    try {
      // Before the request: what is written while it is answered belongs to the next reading.
      const startedAt = serviceTime(run)
      const since = syncedAt ?? undefined
      const comments = await listJiraComments(run, { key }, { since })
      const record = { ticketId: id, ticketKey: key, syncedAt: startedAt, commentCount: comments.length }
      await store(run, connectionId => {
        upsertUsers(connectionId, usersFromComments(comments))
        upsertComments(connectionId, id, comments)
        saveCommentRecord(connectionId, record)
      })
      return comments.length
    } catch (error) {
      warnOfFailure(run, `${key}: comment sync failed`, error)
      return 0
    }
  })
  const total = counts.reduce<number>((sum, count = 0) => sum + count, 0)
  report(run, { phase: 'comments', message: `Synced ${total.toLocaleString()} comments` })
}

/** What changed within the window, then some of the tickets whose comments were never read. */
async function selectTicketsForCommentSync(
  run: JiraSyncRun,
  windowHours: number,
): Promise<TicketForComments[]> {
  const limit = MAX_COMMENT_BACKFILL_TICKETS_PER_SYNC
  const since = new Date(Date.now() - windowHours * HOUR_MS).toISOString()
  const changed: TicketForComments[] = []
  const unread: TicketForComments[] = []
  for (const { id } of run.selectedProjects) {
    await nextTurn()
    changed.push(...listTicketsWithNewComments(run.connection.id, id, since))
    await nextTurn()
    unread.push(...listTicketsWithUnreadComments(run.connection.id, id, since, limit))
  }
  return [...changed.sort(newestFirst), ...unread.sort(newestFirst).slice(0, limit)]
}

function newestFirst(one: TicketForComments, other: TicketForComments): number {
  return one.updatedAt < other.updatedAt ? 1 : -1
}
