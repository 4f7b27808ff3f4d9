import { type DragEvent, type KeyboardEvent, useCallback, useEffect, useEffectEvent, useState } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import { useTicketDrag } from '../../model/useTicketDrag'
import type { BacklogSection } from './model/buildBacklogSections'
import { describePlace, findStepTarget, planReorder } from './model/planReorder'

export type RowMoves = ReturnType<typeof useTicketReorder>['rowMoves']

/**
 * Moves a row to the place of another one in its section: by dragging, or with Alt and an arrow key. The order on
 * screen changes when Jira has taken the new one.
 */
export function useTicketReorder(
  sections: readonly BacklogSection[],
  onReorderTickets: (tickets: Ticket[]) => void,
) {
  const { draggedId, dropTargetId, startDrag, dragOver, dragLeave, endDrag, takeDropped } = useTicketDrag()
  const [reorderMessage, setReorderMessage] = useState<string>()
  const [reorderNews, setReorderNews] = useState<string>()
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
        setReorderNews(describePlace(sections, ticketId, targetId))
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

  // Keys that are pressed while Jira takes one move add up to the next move.
  const [pressed, setPressed] = useState<{ ticketId: string; steps: number }>()
  const moveByKey = useCallback((event: KeyboardEvent, ticketId: string) => {
    const step = event.altKey && { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (!step) return
    event.preventDefault()
    setPressed(now => ({ ticketId, steps: (now?.ticketId === ticketId ? now.steps : 0) + step }))
  }, [])
  const move = useEffectEvent(({ ticketId, steps }: { ticketId: string; steps: number }) => {
    const target = findStepTarget(sections, ticketId, steps)
    if (target) void reorderTicket(ticketId, target.id)
  })
  useEffect(() => {
    if (!pressed || movingId) return
    setPressed(undefined)
    move(pressed)
  }, [pressed, movingId])

  return {
    reorderMessage,
    reorderNews,
    /** What the rows show of a move, and what they report of the pointer and the keyboard. */
    rowMoves: {
      // A row looks picked up until Jira has answered.
      draggedId: draggedId ?? movingId,
      dropTargetId,
      startDrag,
      dragOver,
      dragLeave,
      endDrag,
      dropOnTicket,
      moveByKey,
    },
  }
}
