/*
 * Turns the progress record of a long task into the props of ProgressBanner, with the phase
 * deciding the class, the spinner, the button and the closing word.
 */
import type { LongTaskProgress } from '../../../shared/sync/longTasks'
import { ProgressBanner } from './ProgressBanner'

interface LongTaskProgressBannerProps {
  progress: LongTaskProgress
  onCancel?: () => void
  onDismiss?: () => void
}

/**
 * A phase without an entry, such as running, yields undefined here, and ProgressBanner drops that
 * fact.
 */
const ENDINGS: Partial<Record<LongTaskProgress['phase'], string>> = { complete: 'Complete', error: 'Failed' }

export function LongTaskProgressBanner({ progress, onCancel, onDismiss }: LongTaskProgressBannerProps) {
  const { title, message, phase, current, total, percent, detail } = progress
  // Stop and Dismiss exclude each other: onCancel is handed on while this holds, onDismiss once it
  // doesn't.
  const running = phase === 'running'
  return (
    <ProgressBanner
      className={phase === 'error' ? 'long-task-progress long-task-progress--error' : 'long-task-progress'}
      label={title}
      message={message}
      percent={percent}
      progressLabel={`${title} progress`}
      spinning={running}
      onStop={running ? onCancel : undefined}
      onDismiss={running ? undefined : onDismiss}
      facts={[`${current.toLocaleString()} / ${total.toLocaleString()}`, detail, ENDINGS[phase]]}
    />
  )
}
