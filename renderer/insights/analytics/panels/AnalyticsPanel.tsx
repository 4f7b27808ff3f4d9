/*
 * Provides the frame that the analytics panels share and the row that can hand a finding to the
 * assistant. A panel passes its rows as children and a text for the case without rows; the frame
 * decides which of them to render. A row gets its question as a function, along with an optional
 * callback that makes it clickable.
 */
import { Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { EmptyState } from '../../../foundation/components/EmptyState'
import { joinClassNames } from '../../../foundation/joinClassNames'
import type { AssistantQuestion } from '../../../model/AssistantQuestion'

export type AskAgent = (question: AssistantQuestion) => void

interface AnalyticsPanelProps {
  title: string
  subtitle: string
  actions?: ReactNode
  className?: string
  /** A text to show in place of the rows when there are none. */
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
  // The title also names the section for screen readers.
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
  /**
   * A function, so that the prompt with its JSON is built on a click and not for each row at each
   * render.
   */
  question: () => AssistantQuestion
  onAskAgent?: AskAgent
  className?: string
  children: ReactNode
}

/** A row with a finding. With an assistant, the row is a button that asks for an explanation. */
export function AskRow({ question, onAskAgent, className, children }: AskRowProps) {
  // Without a callback the row is a plain div, so that it takes no keyboard focus and promises no
  // action.
  if (!onAskAgent) return <div className={joinClassNames('qm-row', className)}>{children}</div>
  return (
    <button
      type="button"
      className={joinClassNames('qm-row ask-row', className)}
      data-once
      onClick={() => onAskAgent(question())}
    >
      {children}
      <Sparkles className="ask-row__mark" size={12} />
    </button>
  )
}
