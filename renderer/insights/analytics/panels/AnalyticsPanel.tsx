import { Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { EmptyState } from '../../../foundation/components/EmptyState'
import { joinClassNames } from '../../../foundation/joinClassNames'

export type AskAgent = (prompt: string) => void

interface AnalyticsPanelProps {
  title: string
  subtitle: string
  actions?: ReactNode
  className?: string
  /** Stands in place of the rows when there are none. */
  empty?: string | false
  children?: ReactNode
}

export function AnalyticsPanel({
  title,
  subtitle,
  actions,
  className,
  empty,
  children,
}: AnalyticsPanelProps) {
  return (
    <section className={joinClassNames('panel analytics-panel', className)} aria-label={title}>
      <header className="panel__head">
        <h3>{title}</h3>
        <p className="muted small cut">{subtitle}</p>
        {actions && <div className="push">{actions}</div>}
      </header>
      {empty ? <EmptyState>{empty}</EmptyState> : children}
    </section>
  )
}

interface AskRowProps {
  prompt: () => string
  onAskAgent?: AskAgent
  className?: string
  children: ReactNode
}

/** A finding that the assistant can explain, where there is one. */
export function AskRow({ prompt, onAskAgent, className, children }: AskRowProps) {
  if (!onAskAgent) return <div className={joinClassNames('qm-row', className)}>{children}</div>
  return (
    <button
      type="button"
      className={joinClassNames('qm-row ask-row', className)}
      onClick={() => onAskAgent(prompt())}
    >
      {children}
      <Sparkles className="ask-row__mark" size={12} />
    </button>
  )
}
