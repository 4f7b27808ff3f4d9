/*
 * Shows one connection to make during onboarding: a button until it is made, then a line that says
 * so.
 */
import { Check } from 'lucide-react'
import { Button } from '../../foundation/components/Button'

interface ConnectActionProps {
  connected: boolean
  /** Begins with "Connect ". */
  label: string
  onClick: () => void
  optional?: boolean
  /** The step to take now. */
  next?: boolean
}

export function ConnectAction({
  connected,
  label,
  onClick,
  optional = false,
  next = false,
}: ConnectActionProps) {
  if (connected) {
    // "Connect Jira" becomes "Jira connected", followed by "(optional)" where that is set.
    return (
      <p className="onboarding__connected">
        <Check />
        {label.replace('Connect ', '')} connected{optional && ' (optional)'}
      </p>
    )
  }
  // The next step differs only in its look; the other buttons work as well.
  return (
    <Button look={next ? 'primary' : undefined} onClick={onClick}>
      {label}
    </Button>
  )
}
