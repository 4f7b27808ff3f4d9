/*
 * Draws the small Retry button; what is tried again is the caller's.
 */
import { RotateCcw } from 'lucide-react'
import { Button } from '../../foundation/components/Button'

export function RetryButton({ onRetry }: { onRetry: () => void }) {
  return (
    <Button small icon={RotateCcw} onClick={onRetry}>
      Retry
    </Button>
  )
}
