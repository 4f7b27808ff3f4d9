import type { JiraUpdateTicketInput } from '../../../shared/jiraTickets'
import type { AppStore } from './appStore'

/** The saved ticket takes its old one's place; which ticket is selected is the user's affair. */
export async function updateTicket(
  { forThisWorkspace, bridge }: AppStore,
  input: JiraUpdateTicketInput,
): Promise<void> {
  const settle = forThisWorkspace()
  const saved = await bridge.updateJiraTicket(input)
  settle(({ tickets }) => ({ tickets: tickets.map(ticket => (ticket.id === saved.id ? saved : ticket)) }))
}
