import { type DragEvent, useCallback, useState } from 'react'

/** A ticket on its way to another place, and the place that it is held over. */
export function useTicketDrag() {
  const [draggedId, setDraggedId] = useState<string>()
  const [dropTargetId, setDropTargetId] = useState<string>()

  const startDrag = useCallback((event: DragEvent, ticketId: string) => {
    event.dataTransfer.effectAllowed = 'move'
    event.dataTransfer.setData('text/plain', ticketId)
    setDraggedId(ticketId)
  }, [])
  /** Handles "dragenter" as well: without it, a browser refuses a ticket that is let go before the pointer moves on. */
  const dragOver = useCallback((event: DragEvent, targetId: string) => {
    event.preventDefault()
    event.dataTransfer.dropEffect = 'move'
    setDropTargetId(targetId)
  }, [])
  const dragLeave = useCallback(({ currentTarget, relatedTarget }: DragEvent, targetId: string) => {
    // Moving between two parts of the same place isn't leaving it.
    if (currentTarget.contains(relatedTarget as Node | null)) return
    // The next place may have been entered already, and then stays the target.
    setDropTargetId(current => (current === targetId ? undefined : current))
  }, [])
  const endDrag = useCallback(() => {
    setDraggedId(undefined)
    setDropTargetId(undefined)
  }, [])
  /** Answers the id of the dropped ticket, or any text that was dragged in from elsewhere. */
  const takeDropped = useCallback(
    (event: DragEvent) => {
      event.preventDefault()
      endDrag()
      return event.dataTransfer.getData('text/plain') || draggedId
    },
    [draggedId, endDrag],
  )

  return { draggedId, dropTargetId, startDrag, dragOver, dragLeave, endDrag, takeDropped }
}

export type TicketDrag = ReturnType<typeof useTicketDrag>
