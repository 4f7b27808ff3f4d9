/*
 * Reads tickets from Jira in batches of `TICKETS_READ_BY_ID` and stores each batch before it asks
 * for the next, so a stop in between keeps what is already stored.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { serviceTime } from '../../http/serviceTime'
import { stopIfAsked } from '../../sync/run'
import { readJiraTicketsById, TICKETS_READ_BY_ID } from '../jira/tickets'
import type { JiraSyncRun } from './jiraRun'
import { storeTickets } from './ticketPage'

/** Reads and stores tickets by Jira's own ids, without those that have moved to another project by now. */
export async function readTicketsOfProject(
  run: JiraSyncRun,
  projectId: string,
  externalIds: readonly string[],
): Promise<Ticket[]> {
  const found: Ticket[] = []
  for (let start = 0; start < externalIds.length; start += TICKETS_READ_BY_ID) {
    stopIfAsked(run)
    // Taken before the request, since `storeTickets` leaves out tickets that were edited here
    // after this time.
    const askedAt = serviceTime(run)
    const read = await readJiraTicketsById(run, externalIds.slice(start, start + TICKETS_READ_BY_ID))
    const ofProject = read.filter(ticket => ticket.projectId === projectId)
    await storeTickets(run, ofProject, askedAt)
    found.push(...ofProject)
  }
  // Includes tickets that `storeTickets` left out because of such an edit.
  return found
}
