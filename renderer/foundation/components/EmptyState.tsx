import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'

interface EmptyStateProps {
  /** With a title it stands for a whole view, without one for a list. */
  title?: string
  actions?: ReactNode
  className?: string
  children: ReactNode
}

export function EmptyState({ title, actions, className, children }: EmptyStateProps) {
  if (!title) return <p className={joinClassNames('qm-empty', 'qm-empty--line', className)}>{children}</p>
  return (
    <div className={joinClassNames('qm-empty', className)}>
      <h3>{title}</h3>
      <p>{children}</p>
      {actions && <div className="qm-empty__actions">{actions}</div>}
    </div>
  )
}
