import { type RefObject, useLayoutEffect, useRef } from 'react'
import { isFocusLost } from './isFocusLost'
import { listTabStops } from './listTabStops'

/**
 * For a box that shows one thing after another, such as the tabs' panel. When the button that was pressed has gone with
 * the last thing, the keyboard goes to the first control of the next one, or beside the box while that has none.
 */
export function useFocusAfterSwitch(box: RefObject<HTMLElement | null>, shown: string): void {
  const last = useRef(shown)
  useLayoutEffect(() => {
    if (last.current === shown) return
    last.current = shown
    // A drawer that closes at the same time hands the keyboard back first.
    queueMicrotask(() => {
      if (box.current?.closest('[inert]')) return
      for (let place = box.current; place && isFocusLost(); place = place.parentElement)
        listTabStops(place)[0]?.focus({ preventScroll: true })
    })
  }, [box, shown])
}
