/*
 * Turns one `MirrorBatchProgress` record into a banner, with its words and numbers worked out by
 * the helpers of `mirrorBatch`. The phase decides the rest: a running batch shows its position and
 * can't be dismissed, while a complete one shows the ingested commits, can be dismissed and lists
 * its failures below.
 */
import { ChevronRight } from 'lucide-react'
import { ProgressBanner } from '../../foundation/components/ProgressBanner'
import {
  actionLabel,
  batchPercent,
  batchPosition,
  completeMessage,
  type MirrorBatchProgress,
  runningMessage,
} from './mirrorBatch'

interface MirrorBatchProgressBannerProps {
  progress: MirrorBatchProgress
  onDismiss: () => void
}

export function MirrorBatchProgressBanner({ progress, onDismiss }: MirrorBatchProgressBannerProps) {
  const { action, phase, total, succeeded, failed, commitsIngested, errors } = progress
  const running = phase === 'running'
  // Used in both phases. With 4 of 5 completed and one of them failed, the running banner stands
  // at 80 percent and reads `Repository 5 of 5` and `3 succeeded · 1 failed`.
  const counts = `${succeeded} succeeded · ${failed} failed`
  return (
    <>
      <ProgressBanner
        label={actionLabel(action, phase)}
        message={running ? runningMessage(progress) : completeMessage(progress)}
        percent={batchPercent(progress)}
        progressLabel="Mirror batch progress"
        onDismiss={running ? undefined : onDismiss}
        facts={
          running
            ? [`Repository ${batchPosition(progress)} of ${total}`, counts]
            : [`${counts} · ${commitsIngested.toLocaleString()} commits ingested`]
        }
      />
      {!running && errors.length > 0 && (
        <details className="mirror-batch-errors">
          <summary>
            <ChevronRight size={14} />
            {errors.length} repositories failed
          </summary>
          <ul className="selectable">
            {errors.map(line => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </details>
      )}
    </>
  )
}
