import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { findTicketInScope } from '../../../store/jira/ticketQueries'
import { jiraScope } from '../../context/agentContext'

/** Finds a ticket anywhere in the workspace's Jira, by its key or id. */
export function requireTicket(reference: string, message = 'Ticket not found'): Ticket {
  const ticket = findTicketInScope(jiraScope(), reference)
  if (!ticket) throw new Error(`${message}: ${reference}`)
  return ticket
}
