import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { sleep } from '../../http/sleep'
import { getJiraTicket } from '../jira/tickets'

const PATIENCE_MS = 3_000

/**
 * For whoever changes a ticket: as Jira has it now, if that is newer than what is here. The workflow may have changed
 * more of it, and what colleagues did since the last sync, the next one would take for known. Nothing while Jira is slow
 * to tell.
 */
export function readNewerTicket(site: Site, { key, updatedAt }: Ticket): Promise<Ticket | undefined> {
  const reading = getJiraTicket(site, key).then(
    ticket => (ticket.updatedAt > updatedAt ? ticket : undefined),
    () => undefined,
  )
  return Promise.race([reading, sleep(PATIENCE_MS).then(() => undefined)])
}
