import type { ReactNode } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { TaskList } from './TaskList'

const MOST_SHOWN = 5

interface WorkCardProps {
  label: string
  title: string
  /** Says what the number in the title counts. */
  tooltip?: string
  tickets: Ticket[]
  /** The text in place of an empty list. */
  empty: string
  controls?: ReactNode
  selectedTicketId?: string
  onSelectTicket: (ticketId: string) => void
}

/** The first tickets of one of the dashboard's lists. */
export function WorkCard({ label, title, tooltip, tickets, empty, controls, ...list }: WorkCardProps) {
  return (
    <section className="panel">
      <header className="panel__head">
        <Heading line label={label} title={<span data-tooltip={tooltip}>{title}</span>} />
        {controls}
      </header>
      {tickets.length === 0 ? (
        <EmptyState>{empty}</EmptyState>
      ) : (
        <TaskList jiraConnected tickets={tickets.slice(0, MOST_SHOWN)} {...list} />
      )}
    </section>
  )
}
