import type { ReactNode } from 'react'
import type { GitCommit } from '../../../shared/gitlabCommits'
import type { Ticket } from '../../../shared/jiraTickets'

export interface TicketPanelInputs {
  ticket: Ticket
  gitlabConnected: boolean
  jiraConnected: boolean
  onOpenCommit: (commit: GitCommit) => void
  onOpenRelatedTicket: (ticketId: string) => void
  onOpenRelatedDoc: (docId: string) => void
}

/** What other parts of the application know about a ticket, between its description and its comments. */
export const ticketPanels: { id: string; show: (inputs: TicketPanelInputs) => ReactNode }[] = []
