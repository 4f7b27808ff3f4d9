import { type JiraUpdateTicketInput, STATUS_REFUSED } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from './appStore'
import { rereadLists } from './reload'

/** The saved ticket takes its old one's place; which ticket is selected is the user's affair. */
export async function updateTicket(store: AppStore, input: JiraUpdateTicketInput): Promise<void> {
  const settle = store.forThisWorkspace()
  try {
    const saved = await store.bridge.updateJiraTicket(input)
    settle(({ tickets }) => ({ tickets: tickets.map(ticket => (ticket.id === saved.id ? saved : ticket)) }))
  } catch (error) {
    if (failureText(error, '').startsWith(STATUS_REFUSED)) await rereadLists(store, ['tickets'])
    throw error
  }
}
