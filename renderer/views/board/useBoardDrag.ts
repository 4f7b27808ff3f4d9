/*
 * Follows a card from the start of its drag to the drop on a column, and hands the ticket with the
 * column's status ids to the caller. It sets the highlighted column only through the returned
 * setter and clears it when a drag ends or drops. No dragover handler is offered, so the column
 * has to cancel that event itself for drops to arrive.
 */
import { type DragEvent, useCallback, useState } from 'react'
import type { Ticket } from '../../../shared/jiraTickets'
import { shouldRequestColumnMove } from './model/columns'

/** Takes cards from column to column. A drop only asks for the move; the card stays until Jira has moved it. */
export function useBoardDrag(
  tickets: readonly Ticket[],
  onRequestMove: (ticket: Ticket, targetStatusIds: string[]) => void,
) {
  const [draggedId, setDraggedId] = useState<string>()
  const [highlightedColumnId, setHighlightedColumnId] = useState<string>()

  const startDrag = useCallback((event: DragEvent, ticketId: string) => {
    event.dataTransfer.effectAllowed = 'move'
    event.dataTransfer.setData('text/plain', ticketId)
    setDraggedId(ticketId)
  }, [])
  const endDrag = useCallback(() => {
    setDraggedId(undefined)
    setHighlightedColumnId(undefined)
  }, [])

  const dropOnColumn = (event: DragEvent, statusIds: string[]) => {
    event.preventDefault()
    const ticketId = event.dataTransfer.getData('text/plain') || draggedId
    endDrag()
    // Text dragged in from elsewhere matches no ticket. The check below gets undefined then, and
    // has to turn it down.
    const ticket = tickets.find(({ id }) => id === ticketId)
    if (shouldRequestColumnMove(ticket, statusIds)) onRequestMove(ticket, statusIds)
  }

  return {
    draggedId,
    highlightedColumnId,
    startDrag,
    endDrag,
    dropOnColumn,
    highlightColumn: setHighlightedColumnId,
  }
}
