/*
 * Keeps the step count and the totals of one run in a closure, and adds them with a percentage to
 * each progress report. The totals may be set between reports, and count from the next one on.
 */
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'

type ProgressReport = Omit<JiraSyncProgress, 'ticketsTotal' | 'stepIndex' | 'stepTotal' | 'percent'>

export interface SyncProgressReporter {
  /** With `setupTick`, a step of the setup counts as done. */
  report(payload: ProgressReport, options?: { setupTick?: boolean }): void
  setTicketsTotal(total: number): void
  setSetupStepsTotal(total: number): void
}

export function createSyncProgressReporter(
  onProgress?: (progress: JiraSyncProgress) => void,
): SyncProgressReporter {
  let ticketsTotal = 0
  let stepIndex = 0
  let stepTotal = 1
  return {
    report(payload, { setupTick } = {}) {
      if (setupTick) stepIndex = Math.min(stepTotal, stepIndex + 1)
      onProgress?.({
        ...payload,
        ...(ticketsTotal > 0 && { ticketsTotal }),
        stepIndex,
        stepTotal,
        percent: percentOf(payload, ticketsTotal, stepIndex / stepTotal),
      })
    },
    setTicketsTotal(total) {
      // At 0, reports leave the total out, and the percentage rests on the setup alone.
      ticketsTotal = Math.max(0, total)
    },
    setSetupStepsTotal(total) {
      // At least 1, since the steps are divided by it. Steps already done are kept.
      stepTotal = Math.max(1, total)
    },
  }
}

/**
 * How far a run is: the setup takes the first eighth, and the tickets nearly all of the rest. Only the end shows 100.
 */
function percentOf({ phase, ticketsSynced }: ProgressReport, ticketsTotal: number, setup: number): number {
  if (phase === 'complete') return 100
  if (phase === 'cancelled') {
    const done = ticketsTotal > 0 ? ticketsSynced / ticketsTotal : setup
    return Math.min(99, Math.round(done * 100))
  }
  if (phase === 'confluence') return 96
  const setupShare = Math.min(12, Math.round(setup * 12))
  if (phase !== 'tickets' || ticketsTotal === 0) return Math.min(11, setupShare)
  // Tickets beyond the total are cut off, so the sum is at most 12 + 82 = 94 and stays below the
  // 96 of `confluence`.
  const ticketShare = Math.round((Math.min(ticketsSynced, ticketsTotal) / ticketsTotal) * 82)
  return Math.min(99, setupShare + ticketShare)
}
