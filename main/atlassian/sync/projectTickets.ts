/*
 * Takes each selected project through its ticket sync, with one `ProjectSync` that is built from
 * the saved cursor and handed from step to step. A failed reading of tickets ends the work on that
 * project before deletions are looked for. The new cursor is saved together with the last page of
 * newest tickets, so a run that breaks off before it leaves the old one in place.
 */
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { updateProjectLastSyncedAt } from '../../store/jira/jiraProjects'
import { workOn } from '../../sync/run'
import { backfillTickets } from './backfillTickets'
import { syncBacklogOrder } from './backlogOrder'
import { syncJiraChangelogForProject } from './changelog'
import { reconcileDeletedTicketsForProject, settleReturnedTickets } from './deletedTickets'
import { type JiraSyncRun, report } from './jiraRun'
import {
  getProjectCursor,
  INCREMENTAL_SYNC_OVERLAP_MS,
  JIRA_SYNC_PAGE_SIZE,
  type ProjectSync,
  saveProjectCursor,
} from './projectCursor'
import { isPageKnown, oldestTicketUpdatedAt, readTicketPage, storeTicketPage } from './ticketPage'

/**
 * Holds for each run, not only the first: at 100 tickets a page, the newest 500 at most.
 */
export const MAX_INITIAL_SYNC_PAGES_PER_PROJECT = 5

/**
 * Reads each project's newest tickets, then the older ones that are still missing, then which were deleted, then the
 * status histories, and at last the order of the backlog. A project of any size is complete after a few runs.
 */
export async function syncProjectTicketPages(run: JiraSyncRun): Promise<void> {
  await workOn(run, run.selectedProjects, async project => {
    const cursor = getProjectCursor(run.connection.id, project.id)
    // The start is taken by the service's clock before any page is read, so changes made during
    // the run fall into the next one.
    const sync: ProjectSync = {
      project,
      startedAt: serviceTime(run),
      lastSyncedAt: cursor?.lastSyncedAt,
      wasBackfilling: !!cursor?.backfillBefore,
      backfillBefore: cursor?.backfillBefore,
      pagesSynced: 0,
      ticketsSynced: 0,
    }
    const isRead = (await syncNewestTickets(run, sync)) && (await backfillTickets(run, sync))
    if (!isRead) return
    // The returned tickets are settled only after their histories are read; if that throws, they
    // remain due.
    const returned = await reconcileDeletedTicketsForProject(run, project)
    const message = `Syncing status history for ${project.key}`
    report(run, { phase: 'changelog', message, projectId: project.id })
    await syncJiraChangelogForProject(run, sync, returned)
    await settleReturnedTickets(run, project)
    await syncBacklogOrder(run, project)
  })
}

/** Reads the tickets that were updated since the last run. False after a failure. */
async function syncNewestTickets(run: JiraSyncRun, sync: ProjectSync): Promise<boolean> {
  const { project, lastSyncedAt } = sync
  // Last synced at 10:00, it asks from 09:30. A first run has no lower limit.
  const updatedSince = lastSyncedAt && subtractOverlap(lastSyncedAt, INCREMENTAL_SYNC_OVERLAP_MS)
  let nextPageToken: string | undefined
  let oldest: string | undefined
  for (let number = 1; ; number += 1) {
    const page = await readTicketPage(run, sync, {
      message: `Syncing ${project.key} page ${number}`,
      step: 'ticket sync',
      query: { updatedSince, nextPageToken },
    })
    if (!page) return false
    const { tickets } = page
    oldest = oldestTicketUpdatedAt(tickets, oldest)
    // Dropping the token makes a known page count as the last one, without a warning.
    nextPageToken = isPageKnown(sync, tickets) ? undefined : page.nextPageToken
    if (nextPageToken && number < MAX_INITIAL_SYNC_PAGES_PER_PROJECT) {
      await storeTicketPage(run, sync, page)
      continue
    }
    if (nextPageToken && oldest) {
      const count = number * JIRA_SYNC_PAGE_SIZE
      run.warnings.push(
        `${project.key}: project issue sync capped at ${count} tasks; backfill will continue on future syncs.`,
      )
      // Must be set before the cursor is saved below, which takes it from `sync`.
      sync.backfillBefore = oldest
    }
    await storeTicketPage(run, sync, page, connectionId => {
      saveProjectCursor(connectionId, sync)
      updateProjectLastSyncedAt(connectionId, project.id, sync.startedAt)
    })
    return true
  }
}
