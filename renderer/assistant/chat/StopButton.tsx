/*
 * Draws the small Stop button; ending the answer is left to `onStop`.
 */
import { Square } from 'lucide-react'
import { Button } from '../../foundation/components/Button'

export function StopButton({ onStop }: { onStop: () => void }) {
  return (
    <Button small icon={Square} className="push" onClick={onStop}>
      Stop
    </Button>
  )
}
