import { type RefObject, useEffect, useEffectEvent } from 'react'
import { liesAbove } from './liesAbove'
import { useEscape } from './useEscape'

/** Closes an open popover on Escape and on a press outside the element that holds it and its trigger. */
export function useDismissPopover(
  open: boolean,
  setOpen: (open: boolean) => void,
  containerRef: RefObject<HTMLElement | null>,
): void {
  useEscape(() => {
    const container = containerRef.current
    if (container?.contains(document.activeElement))
      container.querySelector<HTMLElement>('[aria-expanded="true"]')?.focus()
    setOpen(false)
  }, open)

  const onPress = useEffectEvent((event: PointerEvent) => {
    const container = containerRef.current
    const { target } = event
    if (!container || !(target instanceof Element)) return
    if (!container.contains(target) && !liesAbove(target, container)) setOpen(false)
  })
  useEffect(() => {
    if (!open) return
    const listener = (event: PointerEvent) => onPress(event)
    document.addEventListener('pointerdown', listener, true)
    return () => document.removeEventListener('pointerdown', listener, true)
  }, [open])
}
