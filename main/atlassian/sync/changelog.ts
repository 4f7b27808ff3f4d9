import { DAY_MS } from '../../../shared/dayMs'
import { failedWith } from '../../http/errors'
import { learnStatuses } from '../../store/jira/jiraStatuses'
import { upsertUsers } from '../../store/jira/jiraUsers'
import {
  listTicketKeysForChangelogSync,
  listTicketsWithOutdatedMoves,
  replaceTicketStatusEvents,
  type UpdatedTicket,
} from '../../store/jira/statusEvents'
import { nextTurn } from '../../store/nextTurn'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { isRecent } from '../../sync/isRecent'
import { hasToStop, stopIfAsked, store } from '../../sync/run'
import { type JiraHistory, listJiraBulkChangelogPage, listJiraIssueChangelogPage } from '../jira/histories'
import { externalIdOf } from '../jira/recordIds'
import { usersFromChangelogHistories } from '../jira/usersOf'
import { beginHistoryReading, type HistoryReading, saveHistoryCursor } from './historyCursor'
import type { JiraSyncRun } from './jiraRun'
import type { ProjectSync } from './projectCursor'
import { parseStatusEventsFromHistories, statusesFromHistories } from './statusEvents'

const CHANGELOG_MAX_RESULTS = 100
const CHANGELOG_BATCH_SIZE = 100
const BULK_CHANGELOG_SUPPORT_SCOPE = 'jira-changelog-support'
/**
 * How long a site isn't asked for many histories at once after it refused. It is asked again: that may have been a
 * hitch.
 */
const BULK_CHANGELOG_PAUSE_MS = DAY_MS

interface TicketKey {
  id: string
  key: string
}

/**
 * Reads the status changes of the tickets that were updated since the last time, and of those that were `returned`
 * because they had been missing. A run that ends before it has read them all leaves the others to the next.
 */
export async function syncJiraChangelogForProject(
  run: JiraSyncRun,
  sync: ProjectSync,
  returned: readonly TicketKey[],
): Promise<void> {
  const { id: projectId } = sync.project
  await nextTurn()
  const reading = beginHistoryReading(run.connection.id, sync)
  const outdated = reading.missing ? listTicketsWithOutdatedMoves(run.connection.id, projectId) : []
  const first = [...new Map([...returned, ...outdated].map(ticket => [ticket.id, ticket])).values()]
  await readHistories(run, projectId, first)
  const tickets = listTicketsToRead(run.connection.id, sync, reading, first)
  await readHistories(run, projectId, tickets, async ({ updatedAt }) => {
    if (updatedAt < reading.newSince) await store(run, id => saveHistoryCursor(id, sync, reading, updatedAt))
  })
  stopIfAsked(run)
  await store(run, id => saveHistoryCursor(id, sync, reading))
}

/**
 * Lists the tickets whose histories are still to be read, the most recently updated first. Those that a backfill has yet
 * to come to are left to the run in which it does, also if an earlier version has stored them.
 */
function listTicketsToRead(
  connectionId: string,
  { project, backfillBefore = '' }: ProjectSync,
  { newSince, missing }: HistoryReading,
  read: readonly TicketKey[],
): UpdatedTicket[] {
  const known = new Set(read.map(({ id }) => id))
  const missingSince = missing?.since ?? newSince
  const since = missingSince > backfillBefore ? missingSince : backfillBefore
  const updated = listTicketKeysForChangelogSync(connectionId, project.id, since)
  return updated.filter(
    ({ id, updatedAt }) =>
      !known.has(id) && (updatedAt >= newSince || (missing && updatedAt <= missing.until)),
  )
}

/** Reads the histories of tickets in batches. `noteProgress` gets the last ticket of each one. */
async function readHistories<Ticket extends TicketKey>(
  run: JiraSyncRun,
  projectId: string,
  tickets: readonly Ticket[],
  noteProgress?: (last: Ticket) => Promise<void>,
): Promise<void> {
  for (let start = 0; start < tickets.length; start += CHANGELOG_BATCH_SIZE) {
    const batch = tickets.slice(start, start + CHANGELOG_BATCH_SIZE)
    const isDone = isBulkSupported(run.connection.id) && (await syncBatchAtOnce(run, projectId, batch))
    if (!isDone) await syncJiraChangelogBatchByTicket(run, projectId, batch)
    await noteProgress?.(batch.at(-1)!)
  }
}

function isBulkSupported(connectionId: string): boolean {
  const support = getSyncMetadata<{ refusedAt?: string }>(connectionId, BULK_CHANGELOG_SUPPORT_SCOPE)
  return !isRecent(support?.refusedAt, BULK_CHANGELOG_PAUSE_MS)
}

/** Reads the histories of a batch together. False when the site can't do that, which is remembered for a while. */
async function syncBatchAtOnce(run: JiraSyncRun, projectId: string, batch: TicketKey[]): Promise<boolean> {
  const ticketByExternalId = new Map(batch.map(ticket => [externalIdOf(ticket.id), ticket]))
  const externalIds = [...ticketByExternalId.keys()]
  let nextPageToken: string | undefined
  do {
    stopIfAsked(run)
    try {
      const page = await listJiraBulkChangelogPage(run, externalIds, nextPageToken, CHANGELOG_MAX_RESULTS)
      nextPageToken = page.nextPageToken
      await storeHistories(
        run,
        projectId,
        page.issues.map(({ issueId, issueKey, histories }) => ({
          // A ticket is found by its id, if possible: Jira mostly leaves the key out, and it may have changed
          // meanwhile.
          ticket: ticketByExternalId.get(issueId) ?? batch.find(({ key }) => key === issueKey),
          histories,
        })),
      )
    } catch (error) {
      if (hasToStop(run) || !failedWith(error, 400, 404)) throw error
      const record = { refusedAt: new Date().toISOString() }
      await store(run, id => saveSyncMetadata(id, 'jira', BULK_CHANGELOG_SUPPORT_SCOPE, record))
      return false
    }
  } while (nextPageToken)
  return true
}

async function syncJiraChangelogBatchByTicket(
  run: JiraSyncRun,
  projectId: string,
  batch: readonly TicketKey[],
): Promise<void> {
  for (const ticket of batch) {
    for (let startAt: number | undefined = 0; startAt !== undefined; ) {
      stopIfAsked(run)
      const page = await readTicketChangelog(run, ticket, startAt)
      await storeHistories(run, projectId, [{ ticket, histories: page.histories }])
      startAt = page.nextStartAt
    }
  }
}

/** Reads a page of a ticket's history. It is empty for a ticket that was deleted or hidden since it was mirrored. */
async function readTicketChangelog(
  run: JiraSyncRun,
  { key }: TicketKey,
  startAt: number,
): ReturnType<typeof listJiraIssueChangelogPage> {
  try {
    return await listJiraIssueChangelogPage(run, key, startAt, CHANGELOG_MAX_RESULTS)
  } catch (error) {
    if (failedWith(error, 404)) return { histories: [] }
    throw error
  }
}

async function storeHistories(
  run: JiraSyncRun,
  projectId: string,
  issues: { ticket?: TicketKey; histories: JiraHistory[] }[],
): Promise<void> {
  await store(run, connectionId => {
    const histories = issues.flatMap(issue => issue.histories)
    upsertUsers(connectionId, usersFromChangelogHistories(connectionId, histories))
    learnStatuses(connectionId, projectId, statusesFromHistories(connectionId, projectId, histories))
    for (const { ticket, histories } of issues) {
      if (!ticket) continue
      replaceTicketStatusEvents(
        ticket.id,
        histories.map(({ id }) => id),
        parseStatusEventsFromHistories(connectionId, ticket.id, projectId, histories),
      )
    }
  })
}
