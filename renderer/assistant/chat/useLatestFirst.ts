import { startTransition, useEffect, useState } from 'react'

const PART = 16

/** The latest of many messages at once, and the ones before them as soon as there is time. */
export function useLatestFirst<Item>(items: readonly Item[]): readonly Item[] {
  const [count, setCount] = useState(PART)
  const complete = count >= items.length
  useEffect(() => {
    if (complete) return
    const idle = requestIdleCallback(() => startTransition(() => setCount(count + PART)), { timeout: 500 })
    return () => cancelIdleCallback(idle)
  }, [complete, count])
  return complete ? items : items.slice(-count)
}
