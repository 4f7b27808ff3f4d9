/*
 * Draws the bar on top of a ticket's details: its key, when it was updated, and buttons that act
 * on it. It keeps no state; clicks go to the callbacks, except for the Jira link, which opens the
 * ticket's source address in a new window or tab.
 */
import { ExternalLink, Lightbulb, Sparkles, X } from 'lucide-react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { IconButton } from '../../foundation/components/IconButton'
import { formatDate } from '../../model/formatDate'

/**
 * The two optional callbacks also decide what is shown: without onAskAgent or onBrainstorm its
 * button is left out. Both receive the whole ticket, so the caller needn't remember which one is
 * open.
 */
interface TicketToolbarProps {
  ticket: Ticket
  onClose: () => void
  onAskAgent?: (ticket: Ticket) => void
  onBrainstorm?: (ticket: Ticket) => void
}

export function TicketToolbar({ ticket, onClose, onAskAgent, onBrainstorm }: TicketToolbarProps) {
  return (
    <div className="task-detail__toolbar">
      <span className="key selectable">{ticket.key}</span>
      <span className="qm-pill">Updated {formatDate(ticket.updatedAt)}</span>
      <span className="push" />
      {onAskAgent && (
        <IconButton icon={Sparkles} label="Ask AI about this ticket" onClick={() => onAskAgent(ticket)} />
      )}
      {onBrainstorm && (
        <IconButton
          icon={Lightbulb}
          label="Brainstorm from this ticket"
          data-once
          onClick={() => onBrainstorm(ticket)}
        />
      )}
      <a
        className="qm-btn qm-btn--ghost qm-btn--icon"
        href={ticket.source.url}
        target="_blank"
        rel="noreferrer"
        aria-label="Open in Jira"
        data-tooltip="Open in Jira"
      >
        <ExternalLink />
      </a>
      <IconButton icon={X} label="Close task panel" tooltip="Close" onClick={onClose} />
    </div>
  )
}
