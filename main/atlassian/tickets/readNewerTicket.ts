import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { sleep } from '../../http/sleep'
import { getJiraTicket } from '../jira/tickets'

const PATIENCE_MS = 3_000

/**
 * Reads a ticket that was just changed, and returns it if it is newer than what is here. The workflow may have changed
 * more of it. Besides, the changed ticket gets the newest time here, so the next sync would pass over what colleagues
 * did to it before. Returns nothing when Jira is slow to answer.
 */
export function readNewerTicket(site: Site, { key, updatedAt }: Ticket): Promise<Ticket | undefined> {
  const reading = getJiraTicket(site, key).then(
    ticket => (ticket.updatedAt > updatedAt ? ticket : undefined),
    () => undefined,
  )
  return Promise.race([reading, sleep(PATIENCE_MS).then(() => undefined)])
}
