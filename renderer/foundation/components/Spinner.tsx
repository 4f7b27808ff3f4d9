import { LoaderCircle } from 'lucide-react'

/** What runs is said by the words beside it. */
export function Spinner({ size }: { size?: number }) {
  return <LoaderCircle className="qm-spinner" size={size} />
}
