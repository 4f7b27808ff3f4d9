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
  /** For entering, too: a browser refuses what is let go before the pointer has moved on a place that it entered. */
  const dragOver = useCallback((event: DragEvent, targetId: string) => {
    event.preventDefault()
    event.dataTransfer.dropEffect = 'move'
    setDropTargetId(targetId)
  }, [])
  const dragLeave = useCallback(({ currentTarget, relatedTarget }: DragEvent, targetId: string) => {
    // From one part of the place to the next is no leaving, and the next place may have been entered already.
    if (currentTarget.contains(relatedTarget as Node | null)) return
    setDropTargetId(current => (current === targetId ? undefined : current))
  }, [])
  const endDrag = useCallback(() => {
    setDraggedId(undefined)
    setDropTargetId(undefined)
  }, [])
  /** The id that was dropped. Text dragged in from elsewhere may be anything. */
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
