import { Check, Plus } from 'lucide-react'
import { Spinner } from '../../foundation/components/Spinner'

interface ResourceRowProps {
  adding: boolean
  attached: boolean
  label: string
  onClick: () => void
}

export function ResourceRow({ adding, attached, label, onClick }: ResourceRowProps) {
  return (
    // It isn't `disabled` while the resource is added, since a disabled button loses the focus.
    <button type="button" className="qm-row" aria-disabled={adding} onClick={adding ? undefined : onClick}>
      <span className="cut">{label}</span>
      <span className="resource-picker__mark push">
        {adding ? <Spinner /> : attached ? <Check role="img" aria-label="Attached" /> : <Plus />}
      </span>
    </button>
  )
}
