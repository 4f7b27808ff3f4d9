import { useCallback, useLayoutEffect, useRef } from 'react'

/** Whoever scrolls this near to the end, in pixels, means to be there. */
const NEAR_END = 24

/**
 * Keeps a scroller at its end while its content grows or wraps anew, unless somebody has scrolled up to read. The
 * content is the scroller's only child.
 */
export function useStayAtEnd() {
  const ref = useRef<HTMLDivElement>(null)
  const atEnd = useRef(true)

  const goToEnd = useCallback(() => {
    atEnd.current = true
    if (ref.current) ref.current.scrollTop = ref.current.scrollHeight
  }, [])

  useLayoutEffect(() => {
    const box = ref.current
    if (!box?.firstElementChild) return
    let lastTop = 0
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = box
      const near = scrollHeight - scrollTop - clientHeight < NEAR_END
      // The end may also be far because text was added since the last frame. Only a move upwards is a reader's.
      if (near) atEnd.current = true
      else if (scrollTop < lastTop) atEnd.current = false
      lastTop = scrollTop
    }
    const observer = new ResizeObserver(() => {
      if (atEnd.current) goToEnd()
    })
    observer.observe(box)
    observer.observe(box.firstElementChild)
    box.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      observer.disconnect()
      box.removeEventListener('scroll', onScroll)
    }
  }, [goToEnd])

  return { ref, goToEnd }
}
