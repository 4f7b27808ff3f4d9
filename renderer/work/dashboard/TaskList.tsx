/*
 * Turns tickets into rows, or explains how to get some when there are none. The hint depends on
 * whether Jira is connected.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { EmptyState } from '../../foundation/components/EmptyState'
import { TaskRow } from './TaskRow'

interface TaskListProps {
  tickets: readonly Ticket[]
  selectedTicketId?: string
  jiraConnected: boolean
  onSelectTicket: (ticketId: string) => void
}

export function TaskList({ tickets, selectedTicketId, jiraConnected, onSelectTicket }: TaskListProps) {
  if (tickets.length === 0)
    return (
      <EmptyState title="No Jira tasks yet">
        {jiraConnected
          ? 'Run Sync Jira to fetch your most recently updated tasks.'
          : 'Connect Jira to sync real tasks.'}
      </EmptyState>
    )
  // Returns bare rows without a wrapping element, so their layout is up to the parent. Without a
  // `selectedTicketId` no row is marked.
  return tickets.map(ticket => (
    <TaskRow
      key={ticket.id}
      ticket={ticket}
      selected={ticket.id === selectedTicketId}
      onSelect={() => onSelectTicket(ticket.id)}
    />
  ))
}
