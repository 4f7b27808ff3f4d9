/*
 * Places a select's menu before the browser paints, then listens on the window and document under
 * one abort signal, reaching the newest callbacks through effect events.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react'

/** Keeps an open menu beside its trigger, whatever scrolls, and closes it when the mouse goes down elsewhere. */
export function useDismissibleSelectMenu(
  menuRef: RefObject<HTMLElement | null>,
  triggerRef: RefObject<HTMLElement | null>,
  place: () => void,
  close: () => void,
): void {
  const onMove = useEffectEvent(place)
  const onPress = useEffectEvent((target: EventTarget | null) => {
    // The trigger's parent counts as inside, so a press on the trigger is left to the trigger's
    // own handling.
    const parts = [menuRef.current, triggerRef.current?.parentElement]
    if (!parts.some(part => part?.contains(target as Node | null))) close()
  })
  useLayoutEffect(() => onMove(), [])
  useEffect(() => {
    const listeners = new AbortController()
    // Scroll events of inner elements don't bubble, so the document hears them only while
    // capturing.
    const options = { capture: true, signal: listeners.signal }
    window.addEventListener('resize', () => onMove(), options)
    document.addEventListener(
      'scroll',
      ({ target }) => {
        if (target !== menuRef.current) onMove()
      },
      { ...options, passive: true },
    )
    document.addEventListener('mousedown', ({ target }) => onPress(target), options)
    return () => listeners.abort()
  }, [menuRef])
}
