import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'

interface StatusMarkProps {
  category: 'todo' | 'in_progress' | 'in-progress' | 'done' | 'other'
  className?: string
  /** The status by its own name, or a count of tickets in it. Beside such a text the mark stands alone. */
  children?: ReactNode
}

export function StatusMark({ category, className, children }: StatusMarkProps) {
  return (
    <span className={joinClassNames('qm-status', className)} data-tone={category.replace('_', '-')}>
      {children}
    </span>
  )
}
