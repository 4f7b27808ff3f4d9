import { Check } from 'lucide-react'
import { Button } from '../../foundation/components/Button'

interface ConnectActionProps {
  connected: boolean
  /** Begins with "Connect ". */
  label: string
  onClick: () => void
  optional?: boolean
}

export function ConnectAction({ connected, label, onClick, optional = false }: ConnectActionProps) {
  if (connected) {
    return (
      <p className="onboarding__connected">
        <Check />
        {label.replace('Connect ', '')} connected{optional && ' (optional)'}
      </p>
    )
  }
  return (
    <Button look={optional ? undefined : 'primary'} onClick={onClick}>
      {label}
    </Button>
  )
}
