import { type RefObject, useLayoutEffect } from 'react'
import { getAnimator } from './getAnimator'

/** A menu grows a little out of its top edge each time it opens. */
export function useMenuEnter(menuRef: RefObject<HTMLElement | null>, open: boolean): void {
  useLayoutEffect(() => {
    const menu = menuRef.current
    if (!open || !menu) return
    menu.style.transformOrigin = 'top center'
    getAnimator().set(menu, { opacity: 0, y: -4, scale: 0.97 })
    getAnimator().animate(menu, { opacity: 1, y: 0, scale: 1 }, { duration: 140, easing: 'snappy' })
  }, [menuRef, open])
}
