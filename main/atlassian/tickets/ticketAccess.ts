import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { findTicketInScope } from '../../store/jira/ticketQueries'
import { readApiToken, requireConnectedJira, requireConnectedJiraRead } from '../readAccess'

interface TicketOfSite {
  site: Site
  ticket: Ticket
}

/** What the user is told, depending on what was to be written. */
interface Refusals {
  readOnly: string
  noToken: string
}

const CHANGES: Refusals = {
  readOnly:
    'This cloud-managed Jira connection is read-only. Keep legacy local credentials for write actions until Jira write access is enabled in QuartzMill Cloud.',
  noToken: 'Jira credentials are missing. Reconnect Jira and try again.',
}

const NEW_TICKETS: Refusals = {
  readOnly:
    'This cloud-managed Jira connection is read-only. Jira write access requires a legacy-local connection until QuartzMill Cloud adds reviewed write scopes.',
  noToken: 'Jira credentials are missing. Reconnect and try again.',
}

/** Finds a mirrored ticket and its site, to read from Jira what belongs to it. */
export async function requireCachedJiraTicketRead(
  ticketId: string,
  connectedMessage: string,
): Promise<TicketOfSite> {
  const site = await requireConnectedJiraRead(connectedMessage)
  return { site, ticket: requireCachedTicket(site, ticketId) }
}

/** Finds a mirrored ticket and its site, for changes. Fails where the connection may only read. */
export async function requireCachedJiraTicketWrite(
  ticketId: string,
  connectedMessage: string,
): Promise<TicketOfSite> {
  const site = await requireWrite(connectedMessage, CHANGES)
  return { site, ticket: requireCachedTicket(site, ticketId) }
}

/** Finds the site for new tickets. Fails where the connection may only read. */
export function requireLegacyJiraWriteAccess(connectedMessage: string): Promise<Site> {
  return requireWrite(connectedMessage, NEW_TICKETS)
}

async function requireWrite(connectedMessage: string, { readOnly, noToken }: Refusals): Promise<Site> {
  const connection = requireConnectedJira(connectedMessage)
  if (connection.authMode === 'cloud') throw new Error(readOnly)
  const access = await readApiToken(connection)
  if (!access) throw new Error(noToken)
  return { connection, access }
}

/** Finds a ticket of this connection only: on another site, the same key belongs to another ticket. */
function requireCachedTicket({ connection }: Site, ticketId: string): Ticket {
  const ticket = findTicketInScope({ connectionId: connection.id }, ticketId)
  if (!ticket) throw new Error('That task is not in the local cache.')
  return ticket
}
