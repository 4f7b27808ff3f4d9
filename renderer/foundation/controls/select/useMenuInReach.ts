import { type RefObject, useLayoutEffect } from 'react'

/** The triggers of all open menus. A menu stays open when the keyboard moves on from it and opens another one. */
const openTriggers = new Set<Element>()

/**
 * Keeps an open menu in reach of screen readers. Some systems hide from them whatever lies outside of a modal dialog,
 * and the menu of a select in a dialog does: so the dialog isn't marked as modal while one is open.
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
