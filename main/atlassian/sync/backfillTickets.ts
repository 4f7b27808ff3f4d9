import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { JiraSyncRun } from './jiraRun'
import { type ProjectSync, saveProjectCursor } from './projectCursor'
import { isPageKnown, oldestTicketUpdatedAt, readTicketPage, storeTicketPage } from './ticketPage'

const MAX_BACKFILL_PAGES_PER_PROJECT = 20
const MINUTE_MS = 60_000

/**
 * Reads the project's older tickets, from the oldest that is here back in time. False after a failure. Queries know
 * times to the minute only, so each one covers the whole minute of the boundary, and a minute that holds more than a
 * page is read to its end before the run may leave off.
 */
export async function backfillTickets(run: JiraSyncRun, sync: ProjectSync): Promise<boolean> {
  const { key } = sync.project
  let nextPageToken: string | undefined
  for (let pages = 0; sync.backfillBefore; pages += 1) {
    const boundary = sync.backfillBefore
    if (pages >= MAX_BACKFILL_PAGES_PER_PROJECT && !nextPageToken) return true
    const page = await readTicketPage(run, sync, {
      message: `Backfilling ${key} before ${boundary.slice(0, 10)}`,
      step: 'backfill',
      query: { updatedBefore: new Date((minuteOf(boundary) + 1) * MINUTE_MS).toISOString(), nextPageToken },
    })
    if (!page) return false
    const oldest = oldestTicketUpdatedAt(page.tickets)
    nextPageToken = undefined
    if (!page.nextPageToken || !oldest || hasMetKnownTickets(sync, page.tickets))
      sync.backfillBefore = undefined
    else if (minuteOf(oldest) < minuteOf(boundary)) sync.backfillBefore = oldest
    else nextPageToken = page.nextPageToken
    await storeTicketPage(run, sync, page, saveProjectCursor)
  }
  return true
}

function minuteOf(time: string): number {
  return Math.floor(Date.parse(time) / MINUTE_MS)
}

/**
 * Whether the reading has come to tickets that are here already. A project that was complete before hundreds of its
 * tickets changed at once needs no reading back to its beginning.
 */
function hasMetKnownTickets(sync: ProjectSync, tickets: readonly Ticket[]): boolean {
  return !sync.wasBackfilling && isPageKnown(sync, tickets)
}
