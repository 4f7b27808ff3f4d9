import { type RefObject, useEffect } from 'react'
import { listTabStops } from '../../layers/listTabStops'

/**
 * Tab goes on from the trigger into its menu, when that holds more than options, and from the menu's end to what
 * follows the trigger: in the page the menu lies behind everything else.
 */
export function useTabThroughMenu(
  menuRef: RefObject<HTMLElement | null>,
  triggerRef: RefObject<HTMLElement | null>,
): void {
  useEffect(() => {
    const menu = menuRef.current
    const trigger = triggerRef.current
    if (!menu || !trigger) return
    const listeners = new AbortController()
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented) return
      const stops = [trigger, ...listTabStops(menu)]
      const position = stops.indexOf(document.activeElement as HTMLElement)
      const next = position < 0 ? undefined : stops[position + (event.shiftKey ? -1 : 1)]
      if (next) {
        event.preventDefault()
        next.focus()
      }
      // The browser then goes on from the trigger.
      else trigger.focus()
    }
    for (const element of [trigger, menu]) element.addEventListener('keydown', onKey, listeners)
    return () => listeners.abort()
  }, [menuRef, triggerRef])
}
