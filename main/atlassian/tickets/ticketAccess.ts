import type { ConnectionSummary } from '../../../shared/connections'
import type { Ticket } from '../../../shared/jiraTickets'
import { readSecret } from '../../store/connections/connectionSecrets'
import { findTicketInScope } from '../../store/jira/ticketQueries'
import { type JiraRead, requireConnectedJira, requireConnectedJiraRead } from '../readAccess'

interface JiraWrite {
  connection: ConnectionSummary
  apiToken: string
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

export async function requireCachedJiraTicketRead(
  ticketId: string,
  connectedMessage: string,
): Promise<JiraRead & { ticket: Ticket }> {
  const read = await requireConnectedJiraRead(connectedMessage)
  return { ...read, ticket: requireCachedTicket(read.connection, ticketId) }
}

/** For changes to a ticket that is mirrored here. */
export function requireCachedJiraTicketWrite(
  ticketId: string,
  connectedMessage: string,
): JiraWrite & { ticket: Ticket } {
  const write = requireWrite(connectedMessage, CHANGES)
  return { ...write, ticket: requireCachedTicket(write.connection, ticketId) }
}

/** For new tickets. */
export function requireLegacyJiraWriteAccess(connectedMessage: string): JiraWrite {
  return requireWrite(connectedMessage, NEW_TICKETS)
}

function requireWrite(connectedMessage: string, { readOnly, noToken }: Refusals): JiraWrite {
  const connection = requireConnectedJira(connectedMessage)
  if (connection.authMode === 'cloud') throw new Error(readOnly)
  const apiToken = readSecret(connection.id, 'apiToken')
  if (!apiToken) throw new Error(noToken)
  return { connection, apiToken }
}

/** Only of this connection: on another site, the same key is another ticket's. */
function requireCachedTicket({ id: connectionId }: ConnectionSummary, ticketId: string): Ticket {
  const ticket = findTicketInScope({ connectionId }, ticketId)
  if (!ticket) throw new Error('That task is not in the local cache.')
  return ticket
}
