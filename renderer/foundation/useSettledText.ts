import { useEffect, useState } from 'react'

/** The text once nobody has changed it for a while, so that not every letter is asked about. */
export function useSettledText(text: string, quietMs = 250): string {
  const [settled, setSettled] = useState(text)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), quietMs)
    return () => clearTimeout(timer)
  }, [text, quietMs])
  return settled
}
