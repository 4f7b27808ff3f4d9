import { type RefObject, useEffect } from 'react'

/**
 * Keeps a ticket's form in sight while somebody writes in it: what is still being read about the ticket comes above it,
 * and would push it away. Whoever has scrolled up to read stays there. All that scrolls has to stand in one element,
 * since only that one's growth is watched.
 */
export function useStayInSight(formRef: RefObject<HTMLElement | null>, ticketId: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: on another ticket the form has another place
  useEffect(() => {
    const form = formRef.current
    const scroller = form?.closest<HTMLElement>('.qm-scroll')
    if (!form || !scroller?.firstElementChild) return
    let formTop = 0
    const growth = new ResizeObserver(() => {
      const wasInSight = formTop < scroller.offsetTop + scroller.clientHeight + scroller.scrollTop
      formTop = form.offsetTop
      if (wasInSight && form.contains(document.activeElement)) form.scrollIntoView({ block: 'nearest' })
    })
    growth.observe(scroller.firstElementChild)
    return () => growth.disconnect()
  }, [formRef, ticketId])
}
