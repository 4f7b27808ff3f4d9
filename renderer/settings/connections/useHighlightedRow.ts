import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'

const HIGHLIGHT_MS = 1200

/**
 * Brings the row of one provider into sight when the list opens, and marks it for a moment. When its status changes, it
 * is only marked again: by then somebody may have scrolled on, and be typing.
 */
export function useHighlightedRow(providerId: string | undefined, connections: readonly ConnectionSummary[]) {
  const row = useRef<HTMLTableRowElement>(null)
  const [highlighted, setHighlighted] = useState(false)
  const status = connections.find(connection => connection.providerId === providerId)?.status
  // This runs before the dialog around the row takes the keyboard, which it does only if no control in it has it.
  useLayoutEffect(() => {
    if (!row.current?.closest('[role=dialog]')?.contains(document.activeElement))
      row.current?.querySelector('button')?.focus({ preventScroll: true })
  }, [])
  useEffect(() => {
    row.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [])
  useEffect(() => {
    if (!status) return
    setHighlighted(true)
    const timer = setTimeout(() => setHighlighted(false), HIGHLIGHT_MS)
    return () => clearTimeout(timer)
  }, [status])
  return { row, highlighted }
}
