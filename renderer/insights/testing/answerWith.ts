import type { QuartzMillBridge } from '../../../shared/contract'

/** Puts a back end in place that gives these answers and sends no news by itself. */
export function answerWith(answers: Partial<QuartzMillBridge>): void {
  const quiet: Partial<QuartzMillBridge> = {
    inWorkspace: () => window.quartzMill,
    onLongTaskProgress: () => () => {},
    onSyncStatusChanged: () => () => {},
  }
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: { ...quiet, ...answers } })
}
