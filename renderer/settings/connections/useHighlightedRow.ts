import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'

const HIGHLIGHT_MS = 1200

/** Brings the row of one provider into sight and marks it for a moment, again when the list has changed. */
export function useHighlightedRow(providerId: string | undefined, connections: readonly ConnectionSummary[]) {
  const row = useRef<HTMLTableRowElement>(null)
  const [highlighted, setHighlighted] = useState(false)
  // This runs before the dialog around the row takes the keyboard, which it does only if no control in it has it.
  useLayoutEffect(() => {
    if (!row.current?.closest('[role=dialog]')?.contains(document.activeElement))
      row.current?.querySelector('button')?.focus({ preventScroll: true })
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed list is a reason of its own
  useEffect(() => {
    if (!providerId) return
    row.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
    setHighlighted(true)
    const timer = setTimeout(() => setHighlighted(false), HIGHLIGHT_MS)
    return () => clearTimeout(timer)
  }, [providerId, connections])
  return { row, highlighted }
}
