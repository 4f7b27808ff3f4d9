import { Plus } from 'lucide-react'
import { Spinner } from '../../foundation/components/Spinner'

interface ResourceRowProps {
  adding: boolean
  label: string
  onClick: () => void
}

export function ResourceRow({ adding, label, onClick }: ResourceRowProps) {
  return (
    <button type="button" className="qm-row" disabled={adding} onClick={onClick}>
      <span className="cut">{label}</span>
      <span className="muted push">{adding ? <Spinner /> : <Plus />}</span>
    </button>
  )
}
