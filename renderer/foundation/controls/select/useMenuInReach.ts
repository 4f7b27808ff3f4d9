import { type RefObject, useLayoutEffect } from 'react'

/** Of the menus that are open. One stays so when the keyboard moves on to the next. */
const openTriggers = new Set<Element>()

/**
 * Some systems hide from screen readers whatever lies outside of a modal dialog, and so would the menus be that are opened
 * in it. While there is one, the dialog doesn't count as modal.
 */
export function useMenuInReach(triggerRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const trigger = triggerRef.current
    const dialog = trigger?.closest('[role="dialog"]')
    if (!trigger || !dialog) return
    openTriggers.add(trigger)
    dialog.removeAttribute('aria-modal')
    return () => {
      openTriggers.delete(trigger)
      if (![...openTriggers].some(other => dialog.contains(other))) dialog.setAttribute('aria-modal', 'true')
    }
  }, [triggerRef])
}
