import { startTransition, useEffect, useState } from 'react'

const BATCH = 16

/** Returns the latest of many items at once, and the ones before them batch by batch whenever the page is idle. */
export function useLatestFirst<Item>(items: readonly Item[]): readonly Item[] {
  const [count, setCount] = useState(BATCH)
  const complete = count >= items.length
  useEffect(() => {
    if (complete) return
    const idle = requestIdleCallback(() => startTransition(() => setCount(count + BATCH)), { timeout: 500 })
    return () => cancelIdleCallback(idle)
  }, [complete, count])
  return complete ? items : items.slice(-count)
}
