/*
 * Escape comes through the layer stack of useEscape, presses and focus changes through listeners
 * on the document; a layer above the container, such as a menu opened from it, does not count as
 * outside.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react'
import { liesAbove } from './liesAbove'
import { useEscape } from './useEscape'

/** Closes an open popover on Escape, and once a press or the focus goes outside what holds it and its trigger. */
export function useDismissPopover(
  open: boolean,
  setOpen: (open: boolean) => void,
  containerRef: RefObject<HTMLElement | null>,
): void {
  useEscape(() => {
    const container = containerRef.current
    // Focus moves to the expanded element before closing, which may remove the control that holds
    // it.
    if (container?.contains(document.activeElement))
      container.querySelector<HTMLElement>('[aria-expanded="true"]')?.focus()
    setOpen(false)
  }, open)

  const closeOutside = useEffectEvent((event: Event) => {
    const container = containerRef.current
    const { target } = event
    if (!container || !(target instanceof Element)) return
    if (!container.contains(target) && !liesAbove(target, container)) setOpen(false)
  })
  useEffect(() => {
    if (!open) return
    const listener = (event: Event) => closeOutside(event)
    const leaving = ['pointerdown', 'focusin']
    // Capturing sees the event even when a handler further down stops it.
    for (const type of leaving) document.addEventListener(type, listener, true)
    return () => {
      for (const type of leaving) document.removeEventListener(type, listener, true)
    }
  }, [open])
}
