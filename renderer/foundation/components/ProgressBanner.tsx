import { Square, X } from 'lucide-react'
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
}

/** The banner of a sync or another long task: one line, with the bar as its lower edge. */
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
}: ProgressBannerProps) {
  const known = facts.filter(fact => fact !== undefined && fact !== '')
  return (
    <section className={joinClassNames('sync-progress-banner', className)} aria-live="polite">
      <div className="qm-heading qm-heading--line">
        <p className="qm-heading__label">{label}</p>
        <p className="qm-heading__title cut">{message}</p>
      </div>
      {/* Of all that changes, the message is enough to be read out. */}
      <p className="sync-progress-banner__meta cut" data-tooltip={known.join('\n')} aria-live="off">
        {known.map(fact => (
          <span key={fact}>{fact}</span>
        ))}
      </p>
      {spinning && <Spinner size={15} />}
      {percent !== undefined && (
        <span className="number" aria-live="off">
          {percent}%
        </span>
      )}
      {onStop && (
        <Button small icon={Square} onClick={onStop}>
          Stop
        </Button>
      )}
      {onDismiss && (
        <Button small icon={X} onClick={onDismiss}>
          Dismiss
        </Button>
      )}
      <ProgressBar label={progressLabel} percent={percent} />
    </section>
  )
}
