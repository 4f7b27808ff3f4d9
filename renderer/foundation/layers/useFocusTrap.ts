import { type RefObject, useEffect } from 'react'
import { liesAbove } from './liesAbove'
import { listTabStops } from './listTabStops'

/** For a box that covers the page: Tab stays in it and in what lies above it, such as the menus of its selects. */
export function useFocusTrap(boxRef: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const box = boxRef.current
    if (!box) return
    const listeners = new AbortController()

    box.addEventListener(
      'keydown',
      event => {
        if (event.key !== 'Tab' || event.defaultPrevented) return
        const all = listTabStops(box)
        const [from, to] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]]
        const leaves = document.activeElement === from || (event.shiftKey && document.activeElement === box)
        if (!leaves && all.length > 0) return
        event.preventDefault()
        to?.focus()
      },
      listeners,
    )
    let last: Element | null = document.activeElement
    // Whichever way the focus gets behind the box, it comes back to where it was: somebody may be typing there.
    document.addEventListener(
      'focusin',
      ({ target }) => {
        if (!(target instanceof Element)) return
        if (box.contains(target)) last = target
        else if (!liesAbove(target, box)) {
          if (last instanceof HTMLElement && box.contains(last)) last.focus()
          if (!box.contains(document.activeElement)) (listTabStops(box)[0] ?? box).focus()
        }
      },
      listeners,
    )
    return () => listeners.abort()
  }, [boxRef])
}
