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
    if (!strip || !indicator || !tab) return
    let [x, width] = [0, 0]
    const follow = (slide: boolean) => {
      if (!tab.offsetWidth || (tab.offsetLeft === x && tab.offsetWidth === width)) return
      x = tab.offsetLeft
      width = tab.offsetWidth
      const place = { x, width, opacity: 1 }
      if (slide) getAnimator().animate(indicator, place, { duration: 260, easing: 'smooth' })
      else getAnimator().set(indicator, place)
      placed.current = true
    }
    follow(placed.current)
    // Another font, or one that has only now loaded, moves the tabs; a strip may also be shown later.
    const observer = new ResizeObserver(() => follow(false))
    for (const element of [strip, tab]) observer.observe(element)
    return () => observer.disconnect()
  }, [stripRef, activeKey])
}
