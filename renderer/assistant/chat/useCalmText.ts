import { useEffect, useRef, useState } from 'react'

/** The newest text, each one long enough to be read. What comes and goes in between is left out. */
export function useCalmText(text: string, readingMs = 700): string {
  const [shown, setShown] = useState(text)
  const since = useRef(0)
  useEffect(() => {
    if (text === shown) return
    const timer = setTimeout(
      () => {
        since.current = performance.now()
        setShown(text)
      },
      since.current + readingMs - performance.now(),
    )
    return () => clearTimeout(timer)
  }, [text, shown, readingMs])
  return shown
}
