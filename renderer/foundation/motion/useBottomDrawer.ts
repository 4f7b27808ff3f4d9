/*
 * Measures the bar and the room before the paint and turns them into the panel's height, written
 * outright the first time and animated from then on.
 */
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { getAnimator } from './getAnimator'

/** A drawer as tall as its bar, or, expanded, as a fraction of what it lies in. */
export function useBottomDrawer(
  panelRef: RefObject<HTMLElement | null>,
  barRef: RefObject<HTMLElement | null>,
  expanded: boolean,
  expandedFraction = 0.36,
): void {
  const placed = useRef(false)
  useLayoutEffect(() => {
    const panel = panelRef.current
    if (!panel || !barRef.current) return
    const collapsedHeight = barRef.current.offsetHeight
    const room = panel.parentElement?.clientHeight ?? window.innerHeight
    // With a bar of 44, a room of 500 gives 180, but a room of 100 gives 36, so the bar's 44 wins.
    const height = expanded ? Math.max(collapsedHeight, Math.round(room * expandedFraction)) : collapsedHeight
    if (placed.current) getAnimator().animate(panel, { height }, { duration: 300, easing: 'smooth' })
    else getAnimator().set(panel, { height })
    placed.current = true
  }, [panelRef, barRef, expanded, expandedFraction])
}
