import { useEffect, useRef, useState } from 'react'

/** The newest text, each one long enough to be read. What comes and goes in between is left out. */
export function useCalmText(text: string, readingMs = 700): string {
  const [shown, setShown] = useState(text)
  const since = useRef(0)
  useEffect(() => {
    if (text === shown) return
    const show = () => {
      since.current = performance.now()
      setShown(text)
    }
    const rest = since.current + readingMs - performance.now()
    // At once, not in a moment: the next text may be there by then.
    if (rest <= 0) return show()
    const timer = setTimeout(show, rest)
    return () => clearTimeout(timer)
  }, [text, shown, readingMs])
  return shown
}
