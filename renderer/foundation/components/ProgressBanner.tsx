import { Square, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'
import { Button } from './Button'
import { ProgressBar } from './ProgressBar'
import { Spinner } from './Spinner'

interface ProgressBannerProps {
  label: string
  message: string
  /** Unknown where a task can't tell how much is left. */
  percent?: number
  progressLabel: string
  spinning?: boolean
  onStop?: () => void
  onDismiss?: () => void
  /** What is known beyond the percentage; empty ones are left out. */
  facts?: (string | undefined)[]
  className?: string
  children?: ReactNode
}

/** The banner of a sync or another long task. */
export function ProgressBanner({
  label,
  message,
  percent,
  progressLabel,
  spinning,
  onStop,
  onDismiss,
  facts = [],
  className,
  children,
}: ProgressBannerProps) {
  return (
    <section className={joinClassNames('sync-progress-banner', className)} aria-live="polite">
      <header className="sync-progress-banner__head">
        <div className="qm-heading">
          <p className="qm-heading__label">{label}</p>
          <p className="qm-heading__title">{message}</p>
        </div>
        {spinning && <Spinner size={15} />}
        {/* Of all that changes, the message is enough to be read out. */}
        {percent !== undefined && (
          <span className="number" aria-live="off">
            {percent}%
          </span>
        )}
        {onStop && (
          <Button look="danger" icon={Square} onClick={onStop}>
            Stop
          </Button>
        )}
        {onDismiss && (
          <Button icon={X} onClick={onDismiss}>
            Dismiss
          </Button>
        )}
      </header>
      <ProgressBar label={progressLabel} percent={percent} />
      <p className="sync-progress-banner__meta" aria-live="off">
        {facts.filter(Boolean).map(fact => (
          <span key={fact}>{fact}</span>
        ))}
      </p>
      {children}
    </section>
  )
}
