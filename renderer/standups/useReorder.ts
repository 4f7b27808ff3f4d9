import { type DragEvent, type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'

/** Lets people reorder the rows of a list: they drag a row's handle, or focus it and press the arrow keys. */
export function useReorder(onMove: (from: number, to: number) => void) {
  const [dragged, setDragged] = useState<number>()
  return {
    rowProps: (index: number) => ({
      'data-dragging': dragged === index || undefined,
      onDragOver: (event: DragEvent) => event.preventDefault(),
      onDrop(event: DragEvent) {
        event.preventDefault()
        onMove(dragged ?? Number.parseInt(event.dataTransfer.getData('text/plain'), 10), index)
        setDragged(undefined)
      },
    }),
    handleProps: (index: number) => ({
      draggable: true,
      onKeyDown(event: KeyboardEvent<HTMLElement>) {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
        if (!step) return
        event.preventDefault()
        const handle = event.currentTarget
        // The handle loses the focus when its row is moved in the page.
        flushSync(() => onMove(index, index + step))
        handle.focus()
      },
      onDragStart(event: DragEvent<HTMLElement>) {
        event.dataTransfer.effectAllowed = 'move'
        event.dataTransfer.setData('text/plain', String(index))
        event.dataTransfer.setDragImage(event.currentTarget.parentElement!, 12, 20)
        setDragged(index)
      },
      onDragEnd: () => setDragged(undefined),
    }),
  }
}
