/*
 * Renders a titled panel around a list of rows, with their number in the head, or a short text in
 * place of the list when there are none.
 */
import type { LucideIcon } from 'lucide-react'
import { Children, type ReactNode } from 'react'

interface ActivitySectionProps {
  icon: LucideIcon
  title: string
  /** One row for each thing that happened. They are counted in the head. */
  children: ReactNode
}

export function ActivitySection({ icon: Icon, title, children }: ActivitySectionProps) {
  // A null among several children is counted as well, while an empty array gives 0.
  const count = Children.count(children)
  return (
    <section className="panel standup-activity">
      <header className="panel__head">
        <Icon className="muted" />
        <h3>{title}</h3>
        <span className="muted">{count}</span>
      </header>
      {count === 0 ? <p className="standup-activity__none muted">No activity</p> : <ul>{children}</ul>}
    </section>
  )
}
