/*
 * Draws a span whose data-tone carries the priority, or 'none' when that is undefined, so that
 * styles can select on it.
 */
import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'

interface PriorityMarkProps {
  priority: 'highest' | 'high' | 'medium' | 'low' | 'lowest' | undefined
  className?: string
  children?: ReactNode
}

export function PriorityMark({ priority, className, children }: PriorityMarkProps) {
  return (
    <span className={joinClassNames('qm-priority', className)} data-tone={priority ?? 'none'}>
      {children}
    </span>
  )
}
