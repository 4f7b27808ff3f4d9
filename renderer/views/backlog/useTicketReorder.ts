/*
 * Turns drag events on ticket rows into a request to Jira for a new order. A drag sets the dragged
 * id, passing over a row sets the drop target, and a drop clears both before the move is planned
 * and sent. Jira's answer goes to the caller as the new list; a refusal or a failure becomes a
 * message instead.
 */
import { type DragEvent, useCallback, useState } from 'react'
import type { Ticket } from '../../../shared/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { BacklogSection } from './model/buildBacklogSections'
import { planReorder } from './model/planReorder'

/** Drags a row onto another one of its section. The order on screen changes when Jira has taken the new one. */
export function useTicketReorder(
  sections: readonly BacklogSection[],
  onReorderTickets: (tickets: Ticket[]) => void,
) {
  const [draggedId, setDraggedId] = useState<string>()
  const [dropTargetId, setDropTargetId] = useState<string>()
  const [reorderMessage, setReorderMessage] = useState<string>()

  const reorderTicket = useCallback(
    async (ticketId: string, targetId: string) => {
      // The plan has three outcomes: nothing to do, which leaves an earlier message standing, a
      // refusal with its text, or a move to send.
      const reorder = planReorder(sections, ticketId, targetId)
      if (!reorder) return
      if ('refusal' in reorder) {
        setReorderMessage(reorder.refusal)
        return
      }
      setReorderMessage(undefined)
      try {
        // Nothing was moved on screen beforehand, so a failed request has nothing to roll back.
        onReorderTickets(await window.quartzMill.rankJiraTicket(reorder.move))
      } catch (error) {
        setReorderMessage(failureText(error, 'Unable to update Jira backlog order.'))
      }
    },
    [sections, onReorderTickets],
  )

  const startDrag = useCallback((event: DragEvent, ticketId: string) => {
    event.dataTransfer.effectAllowed = 'move'
    event.dataTransfer.setData('text/plain', ticketId)
    setDraggedId(ticketId)
  }, [])
  const endDrag = useCallback(() => {
    setDraggedId(undefined)
    setDropTargetId(undefined)
  }, [])
  const dragOver = useCallback((event: DragEvent, ticketId: string) => {
    // Browsers allow a drop only where the default of dragover is prevented. Without this line the
    // drop handler would never run.
    event.preventDefault()
    event.dataTransfer.dropEffect = 'move'
    setDropTargetId(ticketId)
  }, [])
  const dropOnTicket = useCallback(
    (event: DragEvent, targetId: string) => {
      event.preventDefault()
      // getData gives an empty string if the drag carries no text, hence || and not ??, which
      // would keep the empty string.
      const ticketId = event.dataTransfer.getData('text/plain') || draggedId
      endDrag()
      if (ticketId) void reorderTicket(ticketId, targetId)
    },
    [draggedId, endDrag, reorderTicket],
  )

  return { draggedId, dropTargetId, reorderMessage, startDrag, endDrag, dragOver, dropOnTicket }
}
