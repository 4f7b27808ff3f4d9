import { useEffect, useRef, useState } from 'react'

/** The newest text, where each one is shown long enough to be read. Texts that come and go meanwhile are left out. */
export function useCalmText(text: string, readingMs = 700): string {
  const [shown, setShown] = useState(text)
  const shownSince = useRef(0)
  useEffect(() => {
    if (text === shown) return
    const show = () => {
      shownSince.current = performance.now()
      setShown(text)
    }
    const remainingMs = shownSince.current + readingMs - performance.now()
    // Even a timer of no length could come too late, when the next text has already replaced this one.
    if (remainingMs <= 0) return show()
    const timer = setTimeout(show, remainingMs)
    return () => clearTimeout(timer)
  }, [text, shown, readingMs])
  return shown
}
