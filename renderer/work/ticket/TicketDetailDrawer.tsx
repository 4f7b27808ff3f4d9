/*
 * Wraps a ticket's content in the shared Drawer, naming it after the ticket and setting its width
 * limits, while open state and width stay with the caller.
 */
import type { ReactNode, RefObject } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Drawer } from '../../foundation/components/Drawer'

/**
 * Exported for the caller, which owns the width; it has to lie between the two limits below.
 */
export const defaultTicketDrawerWidth = 440
const defaultMinWidth = 400
const defaultMaxWidth = 720

interface TicketDetailDrawerProps {
  ticket: Ticket
  /** The main canvas, whose right side the drawer covers. */
  anchorRef: RefObject<HTMLElement | null>
  open: boolean
  width: number
  onWidthChange: (width: number) => void
  onClose: () => void
  children: ReactNode
}

/**
 * The ticket serves only for the name and is not passed on; the rest, children included, reaches
 * Drawer through the spread.
 */
export function TicketDetailDrawer({ ticket, ...props }: TicketDetailDrawerProps) {
  return (
    <Drawer
      name={`Task panel: ${ticket.key} ${ticket.title}`}
      closeLabel="Close task panel"
      resizeLabel="Resize task panel"
      minWidth={defaultMinWidth}
      maxWidth={defaultMaxWidth}
      {...props}
    />
  )
}
