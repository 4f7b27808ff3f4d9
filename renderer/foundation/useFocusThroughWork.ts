import { type RefObject, useLayoutEffect, useRef } from 'react'

/** A button that is disabled while it works loses the focus. It comes back, unless the user has gone elsewhere. */
export function useFocusThroughWork(busy: boolean): RefObject<HTMLButtonElement | null> {
  const button = useRef<HTMLButtonElement>(null)
  const hadFocus = useRef(false)
  useLayoutEffect(() => {
    if (busy) hadFocus.current = document.activeElement === button.current
    else if (hadFocus.current && document.activeElement === document.body)
      button.current?.focus({ preventScroll: true })
  }, [busy])
  return button
}
