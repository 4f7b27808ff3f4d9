import { type DragEvent, useCallback, useState } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { useTicketDrag } from '../../model/useTicketDrag'
import type { BacklogSection } from './model/buildBacklogSections'
import { planReorder } from './model/planReorder'

/** Drags a row onto another one of its section. The order on screen changes when Jira has taken the new one. */
export function useTicketReorder(
  sections: readonly BacklogSection[],
  onReorderTickets: (tickets: Ticket[]) => void,
) {
  const { draggedId, dropTargetId, startDrag, dragOver, dragLeave, endDrag, takeDropped } = useTicketDrag()
  const [reorderMessage, setReorderMessage] = useState<string>()
  const [movingId, setMovingId] = useState<string>()

  const reorderTicket = useCallback(
    async (ticketId: string, targetId: string) => {
      const reorder = planReorder(sections, ticketId, targetId)
      if (!reorder) return
      if ('refusal' in reorder) {
        setReorderMessage(reorder.refusal)
        return
      }
      setReorderMessage(undefined)
      setMovingId(ticketId)
      try {
        onReorderTickets(await window.quartzMill.rankJiraTicket(reorder.move))
      } catch (error) {
        setReorderMessage(failureText(error, 'Unable to update Jira backlog order.'))
      }
      setMovingId(undefined)
    },
    [sections, onReorderTickets],
  )
  const dropOnTicket = useCallback(
    (event: DragEvent, targetId: string) => {
      const ticketId = takeDropped(event)
      if (ticketId) void reorderTicket(ticketId, targetId)
    },
    [takeDropped, reorderTicket],
  )

  // It looks picked up until Jira has answered.
  return {
    reorderMessage,
    draggedId: draggedId ?? movingId,
    dropTargetId,
    startDrag,
    dragOver,
    dragLeave,
    endDrag,
    dropOnTicket,
  }
}
