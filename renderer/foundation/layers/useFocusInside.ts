import { type RefObject, useLayoutEffect, useState } from 'react'

const left = new WeakSet<HTMLElement>()

/** Moves the focus into the box, unless something in it has taken it already, and back when the box goes. */
export function useFocusInside(boxRef: RefObject<HTMLElement | null>, active = true): void {
  // A field with autoFocus takes the focus before any effect runs.
  const [focusedBefore] = useState(() => document.activeElement)
  useLayoutEffect(() => {
    const box = boxRef.current
    if (!active || !box) return
    left.delete(box)
    const taken = box.contains(document.activeElement)
    const opener = taken ? focusedBefore : document.activeElement
    if (!taken) box.focus({ preventScroll: true })
    return () => {
      left.add(box)
      // Only then is the box out of the page, and known whether another element was given the focus.
      queueMicrotask(() => {
        const focused = document.activeElement
        const free = !focused || focused === document.body || box.contains(focused)
        if (left.has(box) && free && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
      })
    }
  }, [boxRef, active, focusedBefore])
}
