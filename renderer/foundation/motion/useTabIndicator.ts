import { type RefObject, useLayoutEffect, useRef } from 'react'
import { getAnimator } from './getAnimator'

/** Slides the strip's indicator under the active tab. The strip must be the tabs' positioned ancestor. */
export function useTabIndicator(stripRef: RefObject<HTMLElement | null>, activeKey: string): void {
  const placed = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the active tab is read from the page
  useLayoutEffect(() => {
    const strip = stripRef.current
    const indicator = strip?.querySelector<HTMLElement>(':scope > .qm-tabs__indicator')
    const tab = strip?.querySelector<HTMLElement>('.qm-tabs__tab--active')
    if (!indicator || !tab?.offsetWidth) return
    const place = { x: tab.offsetLeft, width: tab.offsetWidth, opacity: 1 }
    if (placed.current) getAnimator().animate(indicator, place, { duration: 260, easing: 'smooth' })
    else getAnimator().set(indicator, place)
    placed.current = true
  }, [stripRef, activeKey])
}
